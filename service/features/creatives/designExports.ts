import { deflateSync } from 'node:zlib'
import { zipSync } from 'fflate'
import type { CreativeDocument, DesignPage } from '../../../src/creatives/document/records.ts'
import { pdf } from '../../company/pdf.ts'
import { POSTER } from '../../company/photo.ts'
import { VIDEO } from '../../company/video.ts'
import { pictureOf } from './pictures.ts'

interface Order {
  format: string
  document: CreativeDocument
  /** The page that was on view, and the same as SVG. */
  page: DesignPage
  drawn: string
}

/** A small file that opens. Only SVG shows the artwork itself. */
export function makeExport({ format, document, page, drawn }: Order): File | null {
  const name = (ending: string) => `${document.title.replaceAll(/[/\\:]/g, '-')}.${ending}`
  const make = (ending: string, type: string, content: BlobPart) =>
    new File([content], name(ending), { type })
  const zip = (ending: string, type: string, files: Record<string, string>) =>
    make(ending, type, pack(files))
  const html = () => `<!doctype html><title>${escape(document.title)}</title>${drawn}`
  const words = [document, ...(document.pages ?? [])].flatMap(wordsIn)
  switch (format) {
    case 'svg':
      return make('svg', 'image/svg+xml', drawn)
    case 'pdf':
      return pdf(name('pdf'), words.join('\n'))
    case 'png':
      return make('png', 'image/png', paint(page))
    case 'jpg':
      return make('jpg', 'image/jpeg', POSTER)
    case 'webp':
      return make('webp', 'image/webp', pictureOf('house'))
    case 'docx':
      return zip('docx', `${OFFICE}.wordprocessingml.document`, wordFile(words))
    case 'pptx':
      return zip('pptx', `${OFFICE}.presentationml.presentation`, {
        'slides.txt': words.join('\n'),
      })
    case 'mp4':
      return make('webm', 'video/webm', VIDEO)
    case 'gif':
      return make('gif', 'image/gif', Buffer.from(DOT, 'base64'))
    case 'psd':
      return make('psd', 'image/vnd.adobe.photoshop', '8BPS')
    case 'html':
    case 'prototype':
      return make('html', 'text/html', html())
    case 'handoff':
      return zip('zip', 'application/zip', { 'index.html': html() })
    case 'fonts':
      return zip('zip', 'application/zip', { 'read me.txt': 'Every device has these fonts.' })
    case 'qvdesign':
      return make('qvdesign', 'application/json', JSON.stringify(document))
    default:
      return null
  }
}

const OFFICE = 'application/vnd.openxmlformats-officedocument'
const DOT = 'R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7'

const wordsIn = ({ elements }: DesignPage) =>
  elements.flatMap((element) => (element.type === 'text' ? element.text.split('\n') : []))

const pack = (files: Record<string, string>) =>
  new Uint8Array(
    zipSync(
      Object.fromEntries(
        Object.entries(files).map(([name, text]) => [name, new Uint8Array(Buffer.from(text))]),
      ),
    ),
  )

const wordFile = (paragraphs: string[]) => ({
  '[Content_Types].xml': `<?xml version="1.0"?><Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Override PartName="/word/document.xml" ContentType="${OFFICE}.wordprocessingml.document.main+xml"/></Types>`,
  '_rels/.rels':
    '<?xml version="1.0"?><Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"><Relationship Id="a" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/officeDocument" Target="word/document.xml"/></Relationships>',
  'word/document.xml': `<?xml version="1.0"?><w:document xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main"><w:body>${paragraphs
    .map((words) => `<w:p><w:r><w:t>${escape(words)}</w:t></w:r></w:p>`)
    .join(
      '',
    )}<w:sectPr><w:pgSz w:w="12240" w:h="15840"/><w:pgMar w:top="1440" w:right="1440" w:bottom="1440" w:left="1440"/></w:sectPr></w:body></w:document>`,
})

const escape = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.codePointAt(0)};`)

/** The page's ground with its level shapes, a quarter as large. */
function paint({ width, height, background, elements }: DesignPage): Uint8Array<ArrayBuffer> {
  const [columns, rows] = [Math.ceil(width / 4), Math.ceil(height / 4)]
  const shapes = elements.filter(({ type }) => type === 'rect').toReversed()
  const colourAt = (x: number, y: number) =>
    shapes.find(
      (shape) =>
        x >= shape.x && x < shape.x + shape.width && y >= shape.y && y < shape.y + shape.height,
    )?.fill ?? background
  const lines = Array.from({ length: rows }, (_row, row) => [
    0,
    ...Array.from({ length: columns }, (_column, column) => [
      ...Buffer.from(colourAt(column * 4, row * 4).slice(1), 'hex'),
    ]).flat(),
  ])
  const head = Buffer.alloc(13)
  head.writeUInt32BE(columns, 0)
  head.writeUInt32BE(rows, 4)
  head.set([8, 2], 8)
  return new Uint8Array(
    Buffer.concat([
      Buffer.from('89504e470d0a1a0a', 'hex'),
      chunk('IHDR', head),
      chunk('IDAT', deflateSync(Buffer.from(lines.flat()))),
      chunk('IEND', Buffer.alloc(0)),
    ]),
  )
}

function chunk(name: string, content: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(name), content])
  const [length, sum] = [Buffer.alloc(4), Buffer.alloc(4)]
  length.writeUInt32BE(content.length)
  sum.writeUInt32BE(crc32(body))
  return Buffer.concat([length, body, sum])
}

function crc32(bytes: Buffer): number {
  let sum = 0xffffffff
  for (const byte of bytes) {
    sum ^= byte
    for (let bit = 0; bit < 8; bit++) sum = sum & 1 ? (sum >>> 1) ^ 0xedb88320 : sum >>> 1
  }
  return (sum ^ 0xffffffff) >>> 0
}
