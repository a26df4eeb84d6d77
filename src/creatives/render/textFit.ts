import { RANGES } from '../document/limits.ts'
import { clearTextLayout } from '../document/pages.ts'
import type { DesignElement, TextElement } from '../document/records.ts'
import { breakText, getTextLines, type MeasureText } from './lines.ts'

const [MIN_SIZE] = RANGES.fontSize

/** Whether the text is higher than its box. */
export const textOverflows = (object: DesignElement): boolean =>
  object.type === 'text' && isTooHigh(object, getTextLines(object).length)

/** Reduces the font size until the text fits into its box. */
export function fitTextToBox(object: TextElement, measure?: MeasureText): TextElement {
  let fitted = clearTextLayout({ ...object, wrap: true })
  for (let size = object.font_size || 24; size > MIN_SIZE && isTooLong(fitted, measure);) {
    size = Math.max(MIN_SIZE, size - 1)
    fitted = { ...fitted, font_size: size }
  }
  return fitted
}

/** Stops as soon as the text has too many lines. */
function isTooLong(object: TextElement, measure?: MeasureText): boolean {
  const lines: string[] = []
  for (const line of breakText(object, measure))
    if (isTooHigh(object, lines.push(line))) return true
  return false
}

const isTooHigh = (object: TextElement, lines: number): boolean =>
  getTextHeight(object, lines) > object.height + 0.01

/** Height from the top of the box to the baseline of the last line. */
export function getTextHeight({ font_size, line_height }: TextElement, lines: number): number {
  const size = font_size || 24
  return size + (lines - 1) * size * (line_height || 1.2)
}
