import { createElement } from 'react'
import { renderToStaticMarkup } from 'react-dom/server'
import type {
  DesignElement,
  DesignPage,
  ElementImage,
} from '../../../src/creatives/document/records.ts'
import { CreativeCardArt } from '../../../src/creatives/render/CreativeCardArt.tsx'
import { wrapTextLines, type Ruler } from '../../../src/creatives/render/lines.ts'

/** Each file that is shown, with its data. */
type Pictures = ReadonlyMap<number, ElementImage>

/** A page as a picture, drawn as the app draws it. */
export function drawPage(page: DesignPage, pictures: Pictures): string {
  const elements = page.elements.map((element) => complete(element, pictures))
  const drawn = renderToStaticMarkup(
    createElement(CreativeCardArt, { page: { ...page, elements } }),
  )
  const size = `width="${page.width}" height="${page.height}"`
  return drawn.replace('<svg', `<svg xmlns="http://www.w3.org/2000/svg" ${size}`)
}

/** Nothing is measured here, and a picture within a picture loads nothing: it brings both. */
function complete(element: DesignElement, pictures: Pictures): DesignElement {
  if (element.type === 'text') return { ...element, text_lines: wrapTextLines(element, guessWidth) }
  const image = element.type === 'image' && pictures.get(element.file_id ?? 0)
  return image ? { ...element, image } : element
}

const guessWidth: Ruler =
  ({ font_size = 24 }) =>
  (text) =>
    text.length * font_size * 0.53

export async function readPicture(file: File): Promise<ElementImage> {
  const bytes = Buffer.from(await file.arrayBuffer())
  return { data_uri: `data:${file.type};base64,${bytes.toString('base64')}`, ...sizeOf(bytes) }
}

/** As its head tells it; one that isn't known fills its box. */
function sizeOf(bytes: Buffer): { width?: number; height?: number } {
  const head = bytes.subarray(0, 400).toString('latin1')
  const drawn = /<svg[^>]*\swidth="(\d+)"[^>]*\sheight="(\d+)"/.exec(head)
  if (drawn) return { width: Number(drawn[1]), height: Number(drawn[2]) }
  if (head.startsWith('\x89PNG'))
    return { width: bytes.readUInt32BE(16), height: bytes.readUInt32BE(20) }
  if (head.slice(12, 16) === 'VP8 ')
    return { width: bytes.readUInt16LE(26) & 0x3fff, height: bytes.readUInt16LE(28) & 0x3fff }
  if (head.slice(12, 16) === 'VP8X')
    return { width: bytes.readUIntLE(24, 3) + 1, height: bytes.readUIntLE(27, 3) + 1 }
  return {}
}
