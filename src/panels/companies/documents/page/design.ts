import { isObjectWithFields, parseJsonIfText } from '../../../../lib/read.ts'
import type { DocumentBlock } from '../records.ts'
import { isDocumentColor } from '../vocabulary.ts'
import { readValidDesignFields, type Design } from './readDesign.ts'

export const ARTWORK_SLOTS = [
  { slot: 'logo', label: 'Company logo' },
  { slot: 'header_graphic', label: 'Header graphic' },
  { slot: 'footer_graphic', label: 'Footer graphic' },
  { slot: 'background_image', label: 'Background / watermark' },
] as const

export type ArtworkSlot = (typeof ARTWORK_SLOTS)[number]['slot']

/** The lines of text in a letterhead, in two groups. The layout `split` shows them side by side. */
export const BRAND_LINES = ['name', 'website'] as const
export const CONTACT_LINES = ['address', 'phone', 'email'] as const
export type HeaderLine = (typeof BRAND_LINES | typeof CONTACT_LINES)[number]

export const DESIGN_DEFAULTS = {
  paper: 'letter',
  orientation: 'portrait',
  font: 'sans',
  header_align: 'left',
  accent: '#63438b',
  text_color: '#1f2937',
  margin_mm: 12,
  logo_width: 88,
  page_style: 'plain',
  background_opacity: 10,
  background_fit: 'cover',
  footer_text: '',
  header_scope: 'first',
  footer_scope: 'last',
  page_numbers: true,
} as const satisfies Design

/**
 * Reads the design of a document, which is stored in its letterhead block. Invalid fields are
 * dropped.
 */
export function readDocumentDesign(blocks: readonly DocumentBlock[] = []): Design {
  const letterhead = blocks.find(({ block_type }) => block_type === 'brand_header')
  return readValidDesignFields(letterhead?.config?.design ?? {})
}

export const getDocumentDesignWithDefaults = (blocks: readonly DocumentBlock[]): Design => ({
  ...DESIGN_DEFAULTS,
  ...readDocumentDesign(blocks),
})

const WHITE = '#ffffff'

/**
 * Returns the text color of a document's letterhead: the chosen one, or one that is readable on the
 * letterhead's background.
 */
export function headerTextColor(design: Design): string {
  const { header, containers, background_color, text_color } = design
  const customColor = header?.['text_color']
  if (isDocumentColor(customColor)) return customColor
  const pageBackground = background_color ?? WHITE
  const headerBackground =
    containers?.header?.background ?? containers?.sections?.background ?? pageBackground
  const visibleBackground = headerBackground === 'transparent' ? pageBackground : headerBackground
  if (isDocumentColor(visibleBackground) && getBrightness(visibleBackground) < 145) return WHITE
  return text_color ?? DESIGN_DEFAULTS.text_color
}

function getBrightness(color: string): number {
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((at) =>
    Number.parseInt(color.slice(at, at + 2), 16),
  )
  return (299 * red + 587 * green + 114 * blue) / 1000
}

/** Returns whether a document has a footer with a text, an image or its own style. */
export const hasFooter = ({ footer_text, footer_graphic, containers }: Design): boolean =>
  Boolean(footer_text || footer_graphic) || Object.keys(containers?.footer ?? {}).length > 0

/** Returns whether new document templates start with the appearance of this one. */
export function isDefaultDesignForNewTemplates({
  default_config,
}: {
  default_config?: unknown
}): boolean {
  const config = parseJsonIfText(default_config)
  const isDefault = isObjectWithFields(config) ? config['company_brand_default'] : false
  return isDefault === true || isDefault === 1 || isDefault === '1'
}
