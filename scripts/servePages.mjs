import { createReadStream, statSync } from 'node:fs'
import { createServer } from 'node:http'
import path from 'node:path'

const types = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.woff2': 'font/woff2',
}

/**
 * Serves the built pages to ordinary browsers on this machine; resolves to their address.
 * `otherAt` answers the server behind another name of the same port.
 */
export function servePages(folder, port = 0, otherAt = () => undefined) {
  const server = createServer((request, response) => {
    const other = otherAt(request.headers.host)
    if (other) return other.emit('request', request, response)
    // Browsers ask for it unbidden, and would report its absence as an error of the page.
    if (request.url === '/favicon.ico') return response.writeHead(204).end()
    const file = fileOf(folder, request.url ?? '/')
    if (!file) return response.writeHead(404).end('Not Found')
    response.writeHead(200, { 'Content-Type': types[path.extname(file)] ?? 'application/octet-stream' })
    createReadStream(file).pipe(response)
  })
  server.on('upgrade', (request, socket, head) => {
    const isTaken = otherAt(request.headers.host)?.emit('upgrade', request, socket, head)
    if (!isTaken) socket.destroy()
  })
  return new Promise((resolve, reject) => {
    server.once('error', reject)
    server.listen(port, '127.0.0.1', () => {
      resolve({ server, address: `http://127.0.0.1:${server.address().port}` })
    })
  })
}

function fileOf(folder, url) {
  let name
  try {
    name = decodeURIComponent(new URL(url, 'http://pages').pathname).replace(/^\/meet\/[^/]+$/, '/meet')
  } catch {
    return null
  }
  const isPage = !path.extname(name)
  const file = path.join(folder, isPage ? `${name}.html` : name)
  const found = file.startsWith(folder + path.sep) && statSync(file, { throwIfNoEntry: false })?.isFile()
  return found ? file : isPage ? path.join(folder, 'index.html') : null
}
