/*
 * Answers both the trending and the search route from one fixed list, and hands out the drawings
 * that the answers point to.
 */
import { gifs } from './chatFiles.ts'
import { type Exchange, notFound, type WebServer } from './webServer.ts'

/** GIFs to look through and to find by their titles. Their pictures are open to everybody. */
export function serveGifs(web: WebServer): void {
  const page = ({ query }: Exchange) => {
    // Without a query this is an empty text, which every title includes, so trending gives the
    // whole list page by page.
    const words = query.get('q')?.trim().toLowerCase() ?? ''
    const offset = Number(query.get('offset') ?? 0)
    const found = gifs.filter(({ title }) => title.toLowerCase().includes(words))
    // An offset of 40 with the default limit gives the last 5 of 45, and one past the end gives an
    // empty page.
    return found.slice(offset, offset + Number(query.get('limit') ?? 20)).map(({ id, title }) => {
      const url = `${web.url}/gifs/${id}`
      return { id, provider: 'stand-in', title, previewUrl: url, gifUrl: url, width: 320, height: 180 }
    })
  }
  web.on('GET /api/chat/media/trending', page)
  web.on('GET /api/chat/media/search', page)
  web.onOpen('GET /gifs/:id', ({ params }) => {
    const gif = gifs.find(({ id }) => id === params.id)
    if (!gif) throw notFound()
    return new Blob([gif.picture], { type: 'image/svg+xml' })
  })
}
