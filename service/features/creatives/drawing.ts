import { createElement } from 'react'
import { renderToStaticMarkup } from 'react-dom/server'
import sharp, { type Metadata } from 'sharp'
import type {
  DesignElement,
  DesignPage,
  ElementImage,
} from '../../../src/creatives/document/records.ts'
import { CreativeCardArt } from '../../../src/creatives/render/CreativeCardArt.tsx'
import { wrapTextLines, type MeasureText } from '../../../src/creatives/render/lines.ts'

/** Each file that is shown, with its data. */
type Pictures = ReadonlyMap<number, ElementImage>

/** A page as a picture, drawn as the app draws it. */
export function drawPage(page: DesignPage, pictures: Pictures): string {
  const elements = page.elements.map((element) => complete(element, pictures))
  const drawn = renderToStaticMarkup(
    createElement(CreativeCardArt, { page: { ...page, elements } }),
  )
  const size = `width="${page.width}" height="${page.height}"`
  return (
    drawn
      .replace('<svg', `<svg xmlns="http://www.w3.org/2000/svg" ${size}`)
      // Servers have few fonts: these are as wide as the app's, and those that would be taken wider.
      .replaceAll(/(&quot;[^&]*&quot;), sans-serif/g, (known: string, name: string) => {
        const kind = /georgia|times|serif/i.test(name) ? 'Serif' : 'Sans'
        return known.replace('sans-serif', `DejaVu ${kind} Condensed, sans-serif`)
      })
  )
}

/** Nothing is measured here, and a picture within a picture loads nothing: it brings both. */
function complete(element: DesignElement, pictures: Pictures): DesignElement {
  if (element.type === 'text') return { ...element, text_lines: wrapTextLines(element, guessWidth) }
  const image = element.type === 'image' && pictures.get(element.file_id ?? 0)
  return image ? { ...element, image } : element
}

const guessWidth: MeasureText = ({ font_size = 24, bold, letter_spacing = 0 }) => {
  const size = bold ? font_size * 1.07 : font_size
  return (text) =>
    Array.from(text).reduce((sum, letter) => sum + widthOf(letter) * size + letter_spacing, 0)
}

/** How wide the usual letters are, in parts of their height. */
const WIDTHS: readonly [letters: string, width: number][] = [
  ["ijl'", 0.22],
  [' !,./:;I[]\\ft|', 0.28],
  ['()-"`r{}', 0.34],
  ['Jcksvxyz', 0.5],
  ['ABEFKPSTVXYZ&', 0.66],
  ['CDHNRUw', 0.72],
  ['GOQ', 0.78],
  ['mM', 0.83],
  ['W@%', 0.95],
]
const widthOf = (letter: string) =>
  WIDTHS.find(([letters]) => letters.includes(letter))?.[1] ?? 0.56

/** Few programs that draw SVG know WebP within it. One that can't be read fills its box. */
export async function readPicture(file: File): Promise<ElementImage> {
  const bytes = Buffer.from(await file.arrayBuffer())
  const picture = sharp(bytes)
  const { format, autoOrient } = await picture.metadata().catch(() => ({}) as Partial<Metadata>)
  const [type, data] =
    format === 'webp'
      ? ['image/png', await picture.autoOrient().png().toBuffer()]
      : [file.type, bytes]
  return { data_uri: `data:${type};base64,${data.toString('base64')}`, ...autoOrient }
}
