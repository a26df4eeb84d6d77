import type { ContainerStyle, DocumentBlock } from '../records.ts'
import { isDocumentColor } from '../vocabulary.ts'
import { DESIGN_DEFAULTS, type Design, type TextKind, type TextStyle } from './design.ts'

const PAGE = '.qv-document-paper'
const RULE = '#e5e7eb'

const TEXT_TARGETS: Readonly<Record<TextKind, string>> = {
  headings: '.qv-doc-heading',
  paragraphs: '.qv-doc-body',
  bullets: '.qv-doc-list-line',
  tables: ':is(table, .qv-price-table)',
  footer: '.qv-doc-footer',
}

const SIDES = [
  ['padding_top', 'padding-top'],
  ['padding_bottom', 'padding-bottom'],
  ['padding_left', 'padding-left'],
  ['padding_right', 'padding-right'],
  ['space_before', 'margin-top'],
  ['space_after', 'margin-bottom'],
] as const
const SPACING: Readonly<Record<string, number>> = { compact: 8, comfortable: 16, spacious: 24 }

/**
 * CSS for the design's text, boxes and tables, and for the sections' own styles. It overrides the
 * default styles of the page, and later rules override earlier ones.
 */
export const pageCss = (design: Design, blocks: readonly DocumentBlock[] = []): string =>
  [
    ...textRules(design),
    rule(
      `${PAGE} th`,
      paint('background', isDocumentColor(design.accent) ? design.accent : '#334155') +
        paint('color', '#ffffff'),
    ),
    ...boxRules(design),
    ...tableRules(design),
    ...blocks.map(({ id, config }) =>
      rule(`${PAGE} #doc-block-${Number(id)}`, containerCss(config?.surface ?? {})),
    ),
  ]
    .filter(Boolean)
    .join('\n')

/** Converts a container style to CSS declarations. Invalid values are skipped. */
export function containerCss(style: ContainerStyle = {}): string {
  const { background, border_color, border_width, radius, spacing = '' } = style
  const css: string[] = []
  if (isDocumentColor(background) || background === 'transparent')
    css.push(paint('background-color', background))
  const colour = isDocumentColor(border_color) ? border_color : null
  if ([0, 1, 2].includes(border_width as number))
    css.push(paint('border', `${border_width}px solid ${colour ?? RULE}`))
  else if (colour) css.push(paint('border-color', colour))
  if ([0, 4, 8, 12].includes(radius as number)) css.push(paint('border-radius', `${radius}px`))
  if (Object.hasOwn(SPACING, spacing)) css.push(paint('padding', `${SPACING[spacing]}px`))
  for (const [field, property] of SIDES) {
    const value = style[field]
    if (typeof value === 'number' && Number.isFinite(value))
      css.push(paint(property, `${Math.max(0, Math.min(80, Math.round(value)))}px`))
  }
  return css.join('')
}

function textRules({ typography = {} }: Design): string[] {
  return Object.entries(typography).map(([kind, style]) =>
    Object.hasOwn(TEXT_TARGETS, kind) && typeof style === 'object' && style !== null
      ? rule(`${PAGE} ${TEXT_TARGETS[kind as TextKind]}`, textCss(style))
      : '',
  )
}

function textCss({ family, size, color, line_height, bold, italic }: TextStyle): string {
  const name = fontName(family)
  return [
    name && paint('font-family', `"${name}"`),
    isSize(size) && paint('font-size', `${size}pt`),
    isDocumentColor(color) && paint('color', color),
    isSize(line_height) && paint('line-height', String(line_height)),
    typeof bold === 'boolean' && paint('font-weight', bold ? '700' : '400'),
    typeof italic === 'boolean' && paint('font-style', italic ? 'italic' : 'normal'),
  ]
    .filter(Boolean)
    .join('')
}

const isSize = (value: unknown): boolean => Number.isFinite(value) && Number(value) > 0

/** Removes characters that would end the quoted font name or the CSS rule. */
const fontName = (family: unknown): string =>
  typeof family === 'string' ? family.replace(/["'<>;{}\\\n\r\f]/g, '').trim() : ''

const boxRules = ({ containers: { sections, header, footer } = {} }: Design) => [
  rule(`${PAGE} section[data-doc-type]`, containerCss(sections)),
  rule(`${PAGE} :is(section[data-doc-type='brand_header'], .qv-page-header)`, containerCss(header)),
  rule(`${PAGE} .qv-doc-footer`, containerCss(footer)),
]

function tableRules({ table_style = {} }: Design): string[] {
  const { header_bg, header_text, row_bg, alternate_bg, border_color } = table_style
  const colour = (selectors: string, property: string, value: unknown) =>
    isDocumentColor(value) ? rule(`${PAGE} :is(${selectors})`, paint(property, value)) : ''
  return [
    colour('th, .qv-price-heading', 'background', header_bg),
    colour('th, th *, .qv-price-heading, .qv-price-heading *', 'color', header_text),
    colour('td, .qv-price-row', 'background', row_bg),
    colour('tbody tr:nth-child(even) td, .qv-price-row-alt', 'background', alternate_bg),
    colour('th, td, .qv-price-heading, .qv-price-row', 'border-color', border_color),
  ]
}

const paint = (property: string, value: string) => `${property}:${value}!important;`
const rule = (selector: string, css: string) => (css ? `${selector}{${css}}` : '')

const FONTS = {
  sans: 'Arial, Helvetica, sans-serif',
  serif: 'Georgia, serif',
  mono: '"Courier New", monospace',
} as const

/** Style of the sheet of paper. */
export function paperStyle(design: Design) {
  const { paper, orientation, font = 'sans', page_style, typography } = design
  const { background_color, text_color } = design
  const own = fontName(typography?.paragraphs?.family)
  const isWide = orientation === 'landscape'
  const [short, long] = paper === 'a4' ? [210, 297] : [8.5, 11]
  const band = `12px solid ${design.accent ?? DESIGN_DEFAULTS.accent}`
  return {
    maxWidth: isWide ? 940 : 660,
    aspectRatio: isWide ? `${long} / ${short}` : `${short} / ${long}`,
    fontFamily: own ? `"${own}", ${FONTS[font]}` : FONTS[font],
    ...(text_color && { color: text_color }),
    ...(background_color
      ? { background: background_color }
      : page_style === 'tinted' && { background: '#f8f5fc' }),
    ...(page_style === 'sidebar' && { borderLeft: band }),
    ...(page_style === 'banner' && { borderTop: band }),
  }
}
