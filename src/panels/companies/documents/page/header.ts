import type { Align, Design, HeaderLine } from './design.ts'

export const HEADER_LAYOUTS = [
  { value: 'auto', label: 'Automatic for alignment' },
  { value: 'stacked', label: 'Logo above details' },
  { value: 'logo_left', label: 'Logo beside details — left' },
  { value: 'logo_right', label: 'Logo beside details — right' },
  { value: 'split', label: 'Brand and contact columns' },
] as const

const ALIGNS: readonly unknown[] = ['left', 'center', 'right']
const alignOr = <Other>(value: unknown, other: Other) =>
  ALIGNS.includes(value) ? (value as Align) : other
const numberOr = (value: unknown, other: number) =>
  typeof value === 'number' && Number.isFinite(value) ? value : other

/** Letterhead settings, with defaults for everything that isn't set. */
export function readHeader({ header = {}, header_align: align = 'left' }: Design) {
  const asked = header['layout']
  return {
    align,
    layout:
      typeof asked === 'string' && asked !== 'auto'
        ? asked
        : align === 'left'
          ? 'split'
          : 'stacked',
    gap: numberOr(header['gap'], 12),
    textGap: numberOr(header['text_gap'], 4),
    showLogo: header['show_logo'] !== false,
    /** Undefined if the logo is aligned like the letterhead. */
    logoAlign: alignOr(header['logo_align'], undefined),
    rule: {
      isShown: header['show_rule'] !== false,
      width: numberOr(header['rule_width'], 100),
      thickness: numberOr(header['rule_thickness'], 2),
      align: alignOr(header['rule_align'], 'left' as const),
    },
    line(name: HeaderLine) {
      const own = header[name]
      return {
        isShown:
          header[`show_${name}`] === undefined
            ? name !== 'address'
            : header[`show_${name}`] === true,
        own: typeof own === 'string' ? own.trim() : '',
        size: numberOr(header[`${name}_size`], name === 'name' ? 15 : 9),
        align: alignOr(header[`${name}_align`], undefined),
      }
    },
  }
}
