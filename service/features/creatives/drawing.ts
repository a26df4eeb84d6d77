import { createElement } from 'react'
import { renderToStaticMarkup } from 'react-dom/server'
import sharp, { type Metadata } from 'sharp'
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

/** Few programs that draw SVG know WebP within it. One that can't be read fills its box. */
export async function readPicture(file: File): Promise<ElementImage> {
  const bytes = Buffer.from(await file.arrayBuffer())
  const picture = sharp(bytes)
  const { format, width, height } = await picture.metadata().catch(() => ({}) as Partial<Metadata>)
  const [type, data] =
    format === 'webp' ? ['image/png', await picture.png().toBuffer()] : [file.type, bytes]
  return {
    data_uri: `data:${type};base64,${data.toString('base64')}`,
    ...(width && height && { width, height }),
  }
}
