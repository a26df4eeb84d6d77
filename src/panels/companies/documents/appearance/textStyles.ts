import { normalizeForSearch } from '../../../../lib/text.ts'
import { DESIGN_DEFAULTS } from '../page/design.ts'
import type { Design, TextKind, TextStyle } from '../page/readDesign.ts'

export const TEXT_KINDS: readonly { value: TextKind; label: string }[] = [
  { value: 'headings', label: 'Headings' },
  { value: 'paragraphs', label: 'Paragraphs' },
  { value: 'bullets', label: 'Bullets' },
  { value: 'tables', label: 'Tables' },
  { value: 'footer', label: 'Footer' },
]

const FAMILIES = { sans: 'Arial', serif: 'Georgia', mono: 'Courier New' } as const

/**
 * Returns the style of one kind of text in a document, such as headings. Uses defaults for
 * everything that the design doesn't set.
 */
export function getTextStyle(design: Design, kind: TextKind): Required<TextStyle> {
  const isHeading = kind === 'headings'
  const colorField = isHeading ? 'accent' : 'text_color'
  return {
    family: FAMILIES[design.font ?? 'sans'],
    size: isHeading ? 18 : kind === 'footer' ? 9 : 11,
    color: design[colorField] ?? DESIGN_DEFAULTS[colorField],
    bold: isHeading,
    italic: false,
    line_height: 1.5,
    ...design.typography?.[kind],
  }
}

/** Returns the fonts whose name contains the search text. An exact match comes first. */
export function findFonts(fonts: readonly string[], search: string): string[] {
  const query = normalizeForSearch(search.trim())
  const matches = fonts.filter((family) => normalizeForSearch(family).includes(query))
  const exact = matches.find((family) => normalizeForSearch(family) === query)
  return exact ? [exact, ...matches.filter((family) => family !== exact)] : matches
}
