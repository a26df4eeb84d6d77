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

/** The data of each image on a page, by file ID. */
type Pictures = ReadonlyMap<number, ElementImage>

/** Renders a page of a design as SVG, with the same components as the app. */
export function renderDesignPageSvg(page: DesignPage, pictures: Pictures): string {
  const elements = page.elements.map((element) => addTextLinesAndImage(element, pictures))
  const drawn = renderToStaticMarkup(
    createElement(CreativeCardArt, { page: { ...page, elements } }),
  )
  const size = `width="${page.width}" height="${page.height}"`
  return (
    drawn
      .replace('<svg', `<svg xmlns="http://www.w3.org/2000/svg" ${size}`)
      // Servers have few fonts, and their default fonts are too wide. DejaVu Condensed is as wide
      // as the fonts in the app.
      .replaceAll(/(&quot;[^&]*&quot;), sans-serif/g, (fontList: string, name: string) => {
        const kind = /georgia|times|serif/i.test(name) ? 'Serif' : 'Sans'
        return fontList.replace('sans-serif', `DejaVu ${kind} Condensed, sans-serif`)
      })
  )
}

/**
 * Prepares an element of a design for rendering as SVG. Texts get estimated line breaks, because
 * the service can't measure text. Images get their data, because an SVG image can't load other
 * files.
 */
function addTextLinesAndImage(element: DesignElement, pictures: Pictures): DesignElement {
  if (element.type === 'text')
    return { ...element, text_lines: wrapTextLines(element, estimateTextWidth) }
  const image = element.type === 'image' && pictures.get(element.file_id ?? 0)
  return image ? { ...element, image } : element
}

const estimateTextWidth: MeasureText = ({ font_size = 24, bold, letter_spacing = 0 }) => {
  const size = bold ? font_size * 1.07 : font_size
  return (text) =>
    Array.from(text).reduce(
      (sum, letter) => sum + getRelativeLetterWidth(letter) * size + letter_spacing,
      0,
    )
}

/** Approximate widths of common letters, relative to the font size. */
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
const getRelativeLetterWidth = (letter: string) =>
  WIDTHS.find(([letters]) => letters.includes(letter))?.[1] ?? 0.56

/**
 * Reads an image, so that it can be embedded in an SVG. WebP is converted, because few programs can
 * display it there. The size of an unreadable image is unknown, so it fills its box.
 */
export async function readImageForSvg(file: File): Promise<ElementImage> {
  const bytes = Buffer.from(await file.arrayBuffer())
  const picture = sharp(bytes)
  const { format, autoOrient } = await picture.metadata().catch(() => ({}) as Partial<Metadata>)
  const [type, data] =
    format === 'webp'
      ? ['image/png', await picture.autoOrient().png().toBuffer()]
      : [file.type, bytes]
  return { data_uri: `data:${type};base64,${data.toString('base64')}`, ...autoOrient }
}
