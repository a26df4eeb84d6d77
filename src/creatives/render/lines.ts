import type { TextElement } from '../document/records.ts'
import { fontsArrived } from './fonts.ts'

/** How wide a text is in the letters of this object; null where nothing can be measured. */
export type Ruler = (object: TextElement) => ((text: string) => number) | null

let measured = { fonts: 0, lines: new WeakMap<TextElement, string[]>() }

/** The lines of an object, measured once, and again when a font has arrived. */
export function linesOf(object: TextElement): string[] {
  if (measured.fonts !== fontsArrived()) measured = { fonts: fontsArrived(), lines: new WeakMap() }
  const lines = measured.lines.get(object) ?? wrapTextLines(object)
  measured.lines.set(object, lines)
  return lines
}

/** The lines of a text as they are drawn: broken at its line breaks and, if it wraps, at its box. */
export function wrapTextLines(object: TextElement, ruler: Ruler = measureOnCanvas): string[] {
  const { text, text_lines, wrap, width: room } = object
  if (text_lines) return text_lines
  const paragraphs = text.split('\n')
  const widthOf = wrap ? ruler(object) : null
  return widthOf
    ? paragraphs.flatMap((paragraph) => breakParagraph(paragraph, (line) => widthOf(line) <= room))
    : paragraphs
}

/** At the last space that fits; a word that is too long for a line, between its letters. */
function breakParagraph(paragraph: string, fits: (line: string) => boolean): string[] {
  const lines: string[] = []
  let line = ''
  for (const letter of paragraph) {
    while (line && !fits(line + letter)) {
      const space = line.lastIndexOf(' ')
      lines.push(space > 0 ? line.slice(0, space) : line)
      line = space > 0 ? line.slice(space + 1) : ''
    }
    line += letter
  }
  return [...lines, line]
}

let canvas: CanvasRenderingContext2D | null | undefined

const measureOnCanvas: Ruler = (object) => {
  canvas ??= globalThis.document?.createElement('canvas').getContext('2d')
  if (!canvas) return null
  const { italic, bold, font_size, letter_spacing = 0 } = object
  const context = canvas
  const font = `${italic ? 'italic ' : ''}${bold ? 'bold ' : ''}${font_size || 24}px ${fontFamily(object)}`
  return (text) => {
    context.font = font
    return (
      context.measureText(text).width + letter_spacing * Math.max(0, Array.from(text).length - 1)
    )
  }
}

/** In quotes, which a stored name can't leave. */
export const fontFamily = ({ font }: Pick<TextElement, 'font'>): string =>
  `"${(font || 'Arial').replace(/["\\\n]/g, '')}", sans-serif`
