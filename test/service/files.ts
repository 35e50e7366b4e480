import { notFound, Refusal, type WebServer } from './webServer.ts'

export interface KeptFile {
  /** Below the address that took it. */
  path: string
  url: string
  name: string
  size: number
  type: string
}

/** Uploaded files of one address of the service, kept in memory and handed out again. */
export class Files {
  readonly #web: WebServer
  readonly #folder: string
  readonly #kept = new Map<string, File>()

  constructor(web: WebServer, folder: string, { isOpen = false } = {}) {
    this.#web = web
    this.#folder = folder
    web[isOpen ? 'onOpen' : 'on'](`GET ${folder}/:id/:name`, ({ params }) => {
      const file = this.#kept.get(params.id ?? '')
      if (!file) throw notFound()
      return file
    })
  }

  /** What a text carries of a file that was uploaded before. */
  mediaAt(url: string) {
    const file = this.#kept.get(url.split('/').at(-2) ?? '')
    return { url, contentType: file?.type ?? 'application/octet-stream', size: file?.size ?? 0 }
  }

  keep(part: unknown): KeptFile {
    if (!(part instanceof File)) throw new Refusal(400, 'No file was uploaded.')
    const id = String(this.#kept.size + 1)
    this.#kept.set(id, part)
    const { name, size, type } = part
    const path = `${this.#folder}/${id}/${encodeURIComponent(name)}`
    return { path, url: this.#web.url + path, name, size, type: type || 'application/octet-stream' }
  }
}

/** A page that says its own name. */
export function samplePdf(name: string): File {
  const text = `BT /F1 24 Tf 60 760 Td (${name.replace(/[()\\]/g, '')}) Tj ET`
  const parts = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources << /Font << /F1 5 0 R >> >> >>',
    `<< /Length ${text.length} >>\nstream\n${text}\nendstream`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>',
  ]
  let pdf = '%PDF-1.4\n'
  const offsets = parts.map((part, index) => {
    const offset = pdf.length
    pdf += `${index + 1} 0 obj\n${part}\nendobj\n`
    return `${String(offset).padStart(10, '0')} 00000 n \n`
  })
  const table = pdf.length
  pdf += `xref\n0 ${parts.length + 1}\n0000000000 65535 f \n${offsets.join('')}`
  pdf += `trailer\n<< /Size ${parts.length + 1} /Root 1 0 R >>\nstartxref\n${table}\n%%EOF\n`
  return new File([pdf], name, { type: 'application/pdf' })
}
