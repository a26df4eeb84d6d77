import type { TextElement } from '../document/records.ts'
import { getLoadedFontCount } from './fonts.ts'

/**
 * Returns a function that measures the width of a text in the font of an object, or null if that
 * isn't possible.
 */
export type MeasureText = (object: TextElement) => ((text: string) => number) | null

/**
 * Cached line breaks of text objects. They are also stored by text and font, for other objects that
 * look the same.
 */
const lineCache = {
  fonts: 0,
  ofObjects: new WeakMap<TextElement, string[]>(),
  ofTexts: new Map<string, string[]>(),
}
const MAX_TEXTS = 1000

/**
 * Returns the lines of a text object as they are displayed. They are calculated once, and again
 * when a font has loaded.
 */
export function getTextLines(object: TextElement): string[] {
  if (lineCache.fonts !== getLoadedFontCount() || lineCache.ofTexts.size > MAX_TEXTS)
    Object.assign(lineCache, {
      fonts: getLoadedFontCount(),
      ofObjects: new WeakMap(),
      ofTexts: new Map(),
    })
  const cachedLines = lineCache.ofObjects.get(object)
  if (cachedLines) return cachedLines
  const { text, text_lines, wrap, width, letter_spacing } = object
  const cacheKey = JSON.stringify([getCssFont(object), letter_spacing, wrap && width, text])
  const lines = text_lines ?? lineCache.ofTexts.get(cacheKey) ?? wrapTextLines(object)
  lineCache.ofObjects.set(object, lines)
  if (!text_lines) lineCache.ofTexts.set(cacheKey, lines)
  return lines
}

/**
 * Returns the lines of a text object as they are displayed: split at its line breaks and, if it
 * wraps, at the width of its box.
 */
export const wrapTextLines = (object: TextElement, measure?: MeasureText): string[] =>
  object.text_lines ?? [...generateTextLines(object, measure)]

/** Generates the lines of a text object one by one, for callers that don't need all of them. */
export function* generateTextLines(
  object: TextElement,
  measure: MeasureText = measureOnCanvas,
): Generator<string, void> {
  const measureWidth = object.wrap ? measure(object) : null
  for (const paragraph of object.text.split('\n'))
    if (measureWidth) yield* breakParagraph(paragraph, (line) => measureWidth(line) <= object.width)
    else yield paragraph
}

/**
 * Splits a paragraph into lines at the last space that fits. A word that is too long for a line is
 * split between its letters.
 */
function* breakParagraph(
  paragraph: string,
  fits: (line: string) => boolean,
): Generator<string, void> {
  const letters = Array.from(paragraph)
  let start = 0
  let previousLength = 32
  for (;;) {
    const end = findLineEnd(letters, start, previousLength, fits)
    if (end >= letters.length) break
    const space = letters.lastIndexOf(' ', end - 1)
    const isBreak = space > start
    yield letters.slice(start, isBreak ? space : end).join('')
    previousLength = end - start
    start = isBreak ? space + 1 : end
  }
  yield letters.slice(start).join('')
}

/**
 * Returns the index of the letter at which a line of text ends. Each line has at least one letter.
 * To measure as few texts as possible, this starts with the length of the previous line and then
 * halves the range.
 */
function findLineEnd(
  letters: readonly string[],
  start: number,
  previousLength: number,
  fits: (line: string) => boolean,
): number {
  let [fittingEnd, tooLongEnd] = [Math.min(start + 1, letters.length), letters.length + 1]
  let next = start + previousLength
  while (tooLongEnd - fittingEnd > 1) {
    const candidate = Math.max(fittingEnd + 1, Math.min(tooLongEnd - 1, next))
    if (fits(letters.slice(start, candidate).join(''))) fittingEnd = candidate
    else tooLongEnd = candidate
    next =
      tooLongEnd > letters.length
        ? start + 2 * (candidate - start)
        : Math.floor((fittingEnd + tooLongEnd) / 2)
  }
  return fittingEnd
}

let canvas: CanvasRenderingContext2D | null | undefined

export const measureOnCanvas: MeasureText = (object) => {
  canvas ??= globalThis.document?.createElement('canvas').getContext('2d')
  if (!canvas) return null
  const { letter_spacing = 0 } = object
  const context = canvas
  const font = getCssFont(object)
  // Measure with exact widths, like the rendered page. With widths in whole pixels, rounding errors
  // would add up, and lines could exceed their box.
  context.textRendering = 'geometricPrecision'
  return (text) => {
    context.font = font
    return (
      context.measureText(text).width + letter_spacing * Math.max(0, Array.from(text).length - 1)
    )
  }
}

const getCssFont = (object: TextElement): string => {
  const { italic, bold, font_size } = object
  return `${italic ? 'italic ' : ''}${bold ? 'bold ' : ''}${font_size || 24}px ${getCssFontFamily(object)}`
}

/**
 * Returns the CSS font family of a text object. Special characters are removed from the stored font
 * name, so that they can't break the CSS.
 */
export const getCssFontFamily = ({ font }: Pick<TextElement, 'font'>): string =>
  `"${(font || 'Arial').replace(/["\\\n]/g, '')}", sans-serif`
