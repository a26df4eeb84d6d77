import type { HeaderLine } from './design.ts'
import type { Align, Design } from './readDesign.ts'

export const HEADER_LAYOUTS = [
  { value: 'auto', label: 'Automatic for alignment' },
  { value: 'stacked', label: 'Logo above details' },
  { value: 'logo_left', label: 'Logo beside details — left' },
  { value: 'logo_right', label: 'Logo beside details — right' },
  { value: 'split', label: 'Brand and contact columns' },
] as const

/** Default text size of each line, in points. */
export const DEFAULT_LINE_SIZES: Readonly<Record<HeaderLine, number>> = {
  name: 15,
  website: 9,
  address: 9,
  phone: 9,
  email: 9,
}

const ALIGNS: readonly unknown[] = ['left', 'center', 'right']
const getAlignOrDefault = <Other>(value: unknown, fallback: Other) =>
  ALIGNS.includes(value) ? (value as Align) : fallback
const getNumberOrDefault = (value: unknown, fallback: number) =>
  typeof value === 'number' && Number.isFinite(value) ? value : fallback

/** Returns the settings of a document's letterhead, with defaults for everything that isn't set. */
export function readLetterheadSettings({ header = {}, header_align: align = 'left' }: Design) {
  return {
    align,
    layout: getLayout(header['layout'], align),
    gap: getNumberOrDefault(header['gap'], 12),
    textGap: getNumberOrDefault(header['text_gap'], 4),
    showLogo: header['show_logo'] !== false,
    /** Alignment of the logo. Undefined if it is aligned like the rest of the letterhead. */
    logoAlign: getAlignOrDefault(header['logo_align'], undefined),
    divider: {
      isShown: header['show_rule'] !== false,
      width: getNumberOrDefault(header['rule_width'], 100),
      thickness: getNumberOrDefault(header['rule_thickness'], 2),
      align: getAlignOrDefault(header['rule_align'], 'left' as const),
    },
    getLine(name: HeaderLine) {
      const value = header[name]
      const storedIsShown = header[`show_${name}`]
      const isShownByDefault = name !== 'address'
      return {
        isShown: storedIsShown === undefined ? isShownByDefault : storedIsShown === true,
        customText: typeof value === 'string' ? value.trim() : '',
        size: getNumberOrDefault(header[`${name}_size`], DEFAULT_LINE_SIZES[name]),
        align: getAlignOrDefault(header[`${name}_align`], undefined),
      }
    },
  }
}

/** The layout "auto" depends on the alignment. */
function getLayout(storedLayout: unknown, align: Align): string {
  if (typeof storedLayout === 'string' && storedLayout !== 'auto') return storedLayout
  return align === 'left' ? 'split' : 'stacked'
}
