import type { ContainerStyle, DocumentBlock } from '../records.ts'
import { isDocumentColor } from '../vocabulary.ts'
import { DESIGN_DEFAULTS } from './design.ts'
import type { Design, TextKind, TextStyle } from './readDesign.ts'

const PAGE = '.qv-document-paper'
const BORDER_COLOR = '#e5e7eb'

const TEXT_TARGETS: Readonly<Record<TextKind, string>> = {
  headings: '.qv-doc-heading',
  paragraphs: '.qv-doc-body',
  bullets: '.qv-doc-list-line',
  tables: ':is(table, .qv-price-table)',
  footer: '.qv-doc-footer',
}

const SPACING_PROPERTIES = [
  ['padding_top', 'padding-top'],
  ['padding_bottom', 'padding-bottom'],
  ['padding_left', 'padding-left'],
  ['padding_right', 'padding-right'],
  ['space_before', 'margin-top'],
  ['space_after', 'margin-bottom'],
] as const
const PADDING_BY_SPACING: Readonly<Record<string, number>> = {
  compact: 8,
  comfortable: 16,
  spacious: 24,
}

/**
 * Returns CSS for a document's text, boxes and tables, and for the blocks' own styles. It overrides
 * the default styles of documents, and later rules override earlier ones.
 */
export const getDocumentPageCss = (design: Design, blocks: readonly DocumentBlock[] = []): string =>
  [
    ...getTextCssRules(design),
    toCssRule(
      `${PAGE} th`,
      toCssDeclaration('background', isDocumentColor(design.accent) ? design.accent : '#334155') +
        toCssDeclaration('color', '#ffffff'),
    ),
    ...getContainerCssRules(design),
    ...getTableCssRules(design),
    ...blocks.map(({ id, config }) =>
      toCssRule(`${PAGE} #doc-block-${Number(id)}`, getContainerCss(config?.surface ?? {})),
    ),
  ]
    .filter(Boolean)
    .join('\n')

/**
 * Converts the style of a box in a document, such as a block, to CSS declarations. Invalid values
 * are skipped.
 */
export function getContainerCss(style: ContainerStyle = {}): string {
  const { background, border_color, border_width, radius, spacing = '' } = style
  const css: string[] = []
  if (isDocumentColor(background) || background === 'transparent')
    css.push(toCssDeclaration('background-color', background))
  const borderColor = isDocumentColor(border_color) ? border_color : null
  if ([0, 1, 2].includes(border_width as number))
    css.push(toCssDeclaration('border', `${border_width}px solid ${borderColor ?? BORDER_COLOR}`))
  else if (borderColor) css.push(toCssDeclaration('border-color', borderColor))
  if ([0, 4, 8, 12].includes(radius as number))
    css.push(toCssDeclaration('border-radius', `${radius}px`))
  if (Object.hasOwn(PADDING_BY_SPACING, spacing))
    css.push(toCssDeclaration('padding', `${PADDING_BY_SPACING[spacing]}px`))
  for (const [field, property] of SPACING_PROPERTIES) {
    const value = style[field]
    if (typeof value === 'number' && Number.isFinite(value))
      css.push(toCssDeclaration(property, `${Math.max(0, Math.min(80, Math.round(value)))}px`))
  }
  return css.join('')
}

function getTextCssRules({ typography = {} }: Design): string[] {
  return Object.entries(typography).map(([kind, style]) =>
    Object.hasOwn(TEXT_TARGETS, kind) && typeof style === 'object' && style !== null
      ? toCssRule(`${PAGE} ${TEXT_TARGETS[kind as TextKind]}`, getTextCss(style))
      : '',
  )
}

function getTextCss({ family, size, color, line_height, bold, italic }: TextStyle): string {
  const name = sanitizeFontName(family)
  return [
    name && toCssDeclaration('font-family', `"${name}"`),
    isPositiveNumber(size) && toCssDeclaration('font-size', `${size}pt`),
    isDocumentColor(color) && toCssDeclaration('color', color),
    isPositiveNumber(line_height) && toCssDeclaration('line-height', String(line_height)),
    typeof bold === 'boolean' && toCssDeclaration('font-weight', bold ? '700' : '400'),
    typeof italic === 'boolean' && toCssDeclaration('font-style', italic ? 'italic' : 'normal'),
  ]
    .filter(Boolean)
    .join('')
}

const isPositiveNumber = (value: unknown): boolean => Number.isFinite(value) && Number(value) > 0

/** Removes characters from a font's name that would end the quoted name or the CSS rule. */
const sanitizeFontName = (family: unknown): string =>
  typeof family === 'string' ? family.replace(/["'<>;{}\\\n\r\f]/g, '').trim() : ''

const getContainerCssRules = ({ containers: { sections, header, footer } = {} }: Design) => [
  toCssRule(`${PAGE} section[data-doc-type]`, getContainerCss(sections)),
  toCssRule(
    `${PAGE} :is(section[data-doc-type='brand_header'], .qv-page-header)`,
    getContainerCss(header),
  ),
  toCssRule(`${PAGE} .qv-doc-footer`, getContainerCss(footer)),
]

function getTableCssRules({ table_style = {} }: Design): string[] {
  const { header_bg, header_text, row_bg, alternate_bg, border_color } = table_style
  const createColorRule = (selectors: string, property: string, value: unknown) =>
    isDocumentColor(value)
      ? toCssRule(`${PAGE} :is(${selectors})`, toCssDeclaration(property, value))
      : ''
  return [
    createColorRule('th, .qv-price-heading', 'background', header_bg),
    createColorRule('th, th *, .qv-price-heading, .qv-price-heading *', 'color', header_text),
    createColorRule('td, .qv-price-row', 'background', row_bg),
    createColorRule('tbody tr:nth-child(even) td, .qv-price-row-alt', 'background', alternate_bg),
    createColorRule('th, td, .qv-price-heading, .qv-price-row', 'border-color', border_color),
  ]
}

const toCssDeclaration = (property: string, value: string) => `${property}:${value}!important;`
const toCssRule = (selector: string, css: string) => (css ? `${selector}{${css}}` : '')

const FONTS = {
  sans: 'Arial, Helvetica, sans-serif',
  serif: 'Georgia, serif',
  mono: '"Courier New", monospace',
} as const

/** Returns the inline style of a document's page: its size, font and colors. */
export function getDocumentPageStyle(design: Design) {
  const { paper, orientation, font = 'sans', page_style, typography } = design
  const { background_color, text_color } = design
  const paragraphFont = sanitizeFontName(typography?.paragraphs?.family)
  const isWide = orientation === 'landscape'
  const [short, long] = paper === 'a4' ? [210, 297] : [8.5, 11]
  const accentBorder = `12px solid ${design.accent ?? DESIGN_DEFAULTS.accent}`
  return {
    maxWidth: isWide ? 940 : 660,
    aspectRatio: isWide ? `${long} / ${short}` : `${short} / ${long}`,
    fontFamily: paragraphFont ? `"${paragraphFont}", ${FONTS[font]}` : FONTS[font],
    ...(text_color && { color: text_color }),
    ...(background_color
      ? { background: background_color }
      : page_style === 'tinted' && { background: '#f8f5fc' }),
    ...(page_style === 'sidebar' && { borderLeft: accentBorder }),
    ...(page_style === 'banner' && { borderTop: accentBorder }),
  }
}
