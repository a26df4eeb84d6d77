import { clearTextLayout } from '../document/pages.ts'
import type { DesignElement, TextElement } from '../document/records.ts'
import { linesOf, wrapTextLines, type Ruler } from './lines.ts'

const SMALLEST = 5

/** The text needs more height than its box has. */
export const textOverflows = (object: DesignElement): boolean =>
  object.type === 'text' && needsMore(object, linesOf(object).length)

/** The text in the largest size, up to its own, in which it fits into its box. */
export function fitTextToBox(object: TextElement, ruler?: Ruler): TextElement {
  let fitted = clearTextLayout({ ...object, wrap: true })
  while (
    (fitted.font_size ?? 24) > SMALLEST &&
    needsMore(fitted, wrapTextLines(fitted, ruler).length)
  )
    fitted = { ...fitted, font_size: Math.max(SMALLEST, (fitted.font_size ?? 24) - 1) }
  return fitted
}

function needsMore({ font_size, line_height, height }: TextElement, lines: number): boolean {
  const size = font_size || 24
  return size + (lines - 1) * size * (line_height || 1.2) > height + 0.01
}
