import { readFile } from 'node:fs/promises'
import path from 'node:path'
import deployment from '../../../deployment.json'

/** Everything else is served as plain text. */
const mimeTypes: Record<string, string> = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.woff2': 'font/woff2',
}

/**
 * Pages show what strangers write, and have the desktop bridge: a script that gets past the cleaning
 * of their texts must not run. Only the meeting window, whose bridge can do next to nothing, loads the
 * script of the meeting server.
 */
function scriptPolicyOf(file: string): string {
  const isMeeting = path.basename(file) === 'meet-window.html'
  return `script-src 'self'${isMeeting ? ` https://${deployment.api.jitsiDomain}` : ''}`
}

/**
 * Answers the requests of the `app` scheme from one folder. Files are kept in
 * memory once read: those of an installed program never change while it runs.
 */
export function createPageServer(folder: string): (request: Request) => Promise<Response> {
  const files = new Map<string, Promise<Uint8Array<ArrayBuffer>>>()

  function read(file: string) {
    let content = files.get(file)
    if (!content) {
      // The promise is kept, so that requests at the same time share one read.
      content = readFile(file)
      files.set(file, content)
      content.catch(() => files.delete(file))
    }
    return content
  }

  return async request => {
    const { pathname } = new URL(request.url)
    try {
      let file = fileOf(folder, pathname)
      const content = await read(file).catch(error => {
        // The page itself says that it has no such screen, with everything else around that.
        if (path.extname(pathname)) throw error
        file = fileOf(folder, '/')
        return read(file)
      })
      const type = mimeTypes[path.extname(file)] ?? 'text/plain'
      return new Response(content, {
        headers: {
          'Content-Type': type,
          'Cache-Control': 'public, max-age=31536000, immutable',
          ...(type === 'text/html' && { 'Content-Security-Policy': scriptPolicyOf(file) }),
        },
      })
    } catch {
      console.error('File not found in root:', pathname)
      return new Response('Not Found', { status: 404 })
    }
  }
}

function fileOf(folder: string, pathname: string): string {
  // Decoded before the test below, or "%2e%2e%2f" would climb out of the folder.
  const page = decodeURIComponent(pathname).replace(/^\/?$/, '/index.html')
  const file = path.join(folder, path.extname(page) ? page : `${page}.html`)
  if (!file.startsWith(folder + path.sep)) throw new Error('Outside the folder')
  return file
}
