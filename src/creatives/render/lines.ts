import type { TextElement } from '../document/records.ts'
import { fontsArrived } from './fonts.ts'

/** How wide a text is in the letters of this object; null where nothing can be measured. */
export type MeasureText = (object: TextElement) => ((text: string) => number) | null

/** For the object itself, which many ask about, and for what else says and looks the same. */
const measured = {
  fonts: 0,
  ofObjects: new WeakMap<TextElement, string[]>(),
  ofTexts: new Map<string, string[]>(),
}
const MAX_TEXTS = 1000

/** The lines of an object, measured once, and again when a font has arrived. */
export function linesOf(object: TextElement): string[] {
  if (measured.fonts !== fontsArrived() || measured.ofTexts.size > MAX_TEXTS)
    Object.assign(measured, {
      fonts: fontsArrived(),
      ofObjects: new WeakMap(),
      ofTexts: new Map(),
    })
  const known = measured.ofObjects.get(object)
  if (known) return known
  const { text, text_lines, wrap, width, letter_spacing } = object
  const look = JSON.stringify([fontOf(object), letter_spacing, wrap && width, text])
  const lines = text_lines ?? measured.ofTexts.get(look) ?? wrapTextLines(object)
  measured.ofObjects.set(object, lines)
  if (!text_lines) measured.ofTexts.set(look, lines)
  return lines
}

/** The lines of a text as they are drawn: broken at its line breaks and, if it wraps, at its box. */
export const wrapTextLines = (object: TextElement, measure?: MeasureText): string[] =>
  object.text_lines ?? [...breakText(object, measure)]

/** One line after the other, for those who don't need them all. */
export function* breakText(
  object: TextElement,
  measure: MeasureText = measureOnCanvas,
): Generator<string, void> {
  const widthOf = object.wrap ? measure(object) : null
  for (const paragraph of object.text.split('\n'))
    if (widthOf) yield* breakParagraph(paragraph, (line) => widthOf(line) <= object.width)
    else yield paragraph
}

/** At the last space that fits; a word that is too long for a line, between its letters. */
function* breakParagraph(
  paragraph: string,
  fits: (line: string) => boolean,
): Generator<string, void> {
  const letters = Array.from(paragraph)
  let start = 0
  let usual = 32
  for (;;) {
    const end = endOfLine(letters, start, usual, fits)
    if (end >= letters.length) break
    const space = letters.lastIndexOf(' ', end - 1)
    const isBreak = space > start
    yield letters.slice(start, isBreak ? space : end).join('')
    usual = end - start
    start = isBreak ? space + 1 : end
  }
  yield letters.slice(start).join('')
}

/** How far the letters fit from a start, one of them in any case. Few of the lines are measured. */
function endOfLine(
  letters: readonly string[],
  start: number,
  usual: number,
  fits: (line: string) => boolean,
): number {
  let [fine, tooFar] = [Math.min(start + 1, letters.length), letters.length + 1]
  let next = start + usual
  while (tooFar - fine > 1) {
    const at = Math.max(fine + 1, Math.min(tooFar - 1, next))
    if (fits(letters.slice(start, at).join(''))) fine = at
    else tooFar = at
    next = tooFar > letters.length ? start + 2 * (at - start) : Math.floor((fine + tooFar) / 2)
  }
  return fine
}

let canvas: CanvasRenderingContext2D | null | undefined

export const measureOnCanvas: MeasureText = (object) => {
  canvas ??= globalThis.document?.createElement('canvas').getContext('2d')
  if (!canvas) return null
  const { letter_spacing = 0 } = object
  const context = canvas
  const font = fontOf(object)
  // As the page draws it: widths in whole pixels would add up, and lines leave their boxes.
  context.textRendering = 'geometricPrecision'
  return (text) => {
    context.font = font
    return (
      context.measureText(text).width + letter_spacing * Math.max(0, Array.from(text).length - 1)
    )
  }
}

const fontOf = (object: TextElement): string => {
  const { italic, bold, font_size } = object
  return `${italic ? 'italic ' : ''}${bold ? 'bold ' : ''}${font_size || 24}px ${fontFamily(object)}`
}

/** In quotes, which a stored name can't leave. */
export const fontFamily = ({ font }: Pick<TextElement, 'font'>): string =>
  `"${(font || 'Arial').replace(/["\\\n]/g, '')}", sans-serif`
