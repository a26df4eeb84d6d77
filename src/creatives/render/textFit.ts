import { RANGES } from '../document/limits.ts'
import { clearTextLayout } from '../document/pages.ts'
import type { DesignElement, TextElement } from '../document/records.ts'
import { breakText, linesOf, type MeasureText } from './lines.ts'

const [MIN_SIZE] = RANGES.fontSize

/** The text needs more height than its box has. */
export const textOverflows = (object: DesignElement): boolean =>
  object.type === 'text' && isTooHigh(object, linesOf(object).length)

/** The text in the largest size, up to its own, in which it fits into its box. */
export function fitTextToBox(object: TextElement, measure?: MeasureText): TextElement {
  let fitted = clearTextLayout({ ...object, wrap: true })
  for (let size = object.font_size || 24; size > MIN_SIZE && needsMore(fitted, measure);) {
    size = Math.max(MIN_SIZE, size - 1)
    fitted = { ...fitted, font_size: size }
  }
  return fitted
}

/** Breaks no more lines than it takes to know. */
function needsMore(object: TextElement, measure?: MeasureText): boolean {
  const lines: string[] = []
  for (const line of breakText(object, measure))
    if (isTooHigh(object, lines.push(line))) return true
  return false
}

const isTooHigh = (object: TextElement, lines: number): boolean =>
  heightOfLines(object, lines) > object.height + 0.01

/** From the top of the box to the last line's foot. */
export function heightOfLines({ font_size, line_height }: TextElement, lines: number): number {
  const size = font_size || 24
  return size + (lines - 1) * size * (line_height || 1.2)
}
