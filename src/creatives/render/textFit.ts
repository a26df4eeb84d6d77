import { RANGES } from '../document/limits.ts'
import { clearTextLayout } from '../document/pages.ts'
import type { DesignElement, TextElement } from '../document/records.ts'
import { generateTextLines, getTextLines, type MeasureText } from './lines.ts'

const [MIN_SIZE] = RANGES.fontSize

/** Returns whether the object is a text that is higher than its box. */
export const textOverflows = (object: DesignElement): boolean =>
  object.type === 'text' && isTextTallerThanBox(object, getTextLines(object).length)

/** Reduces the font size of a text object until the text fits into its box. */
export function fitTextToBox(object: TextElement, measure?: MeasureText): TextElement {
  let fitted = clearTextLayout({ ...object, wrap: true })
  for (let size = object.font_size || 24; size > MIN_SIZE && hasTooManyLines(fitted, measure);) {
    size = Math.max(MIN_SIZE, size - 1)
    fitted = { ...fitted, font_size: size }
  }
  return fitted
}

/**
 * Returns whether a text object has too many lines for its box. Stops measuring as soon as that is
 * certain.
 */
function hasTooManyLines(object: TextElement, measure?: MeasureText): boolean {
  const lines: string[] = []
  for (const line of generateTextLines(object, measure))
    if (isTextTallerThanBox(object, lines.push(line))) return true
  return false
}

const isTextTallerThanBox = (object: TextElement, lineCount: number): boolean =>
  getTextHeight(object, lineCount) > object.height + 0.01

/** Returns the height of a text, from the top of its box to the baseline of the last line. */
export function getTextHeight({ font_size, line_height }: TextElement, lineCount: number): number {
  const size = font_size || 24
  return size + (lineCount - 1) * size * (line_height || 1.2)
}
