import {
  flag,
  isObjectWithFields,
  number,
  oneOf,
  parseJsonIfText,
  partialObject,
  text,
  type Fields,
  type Read,
} from '../../../../lib/read.ts'
import { readStyle, type DocumentBlock } from '../records.ts'
import { isDocumentColor } from '../vocabulary.ts'

const readTextStyle = partialObject({
  family: text,
  /** Text size in points. */
  size: number,
  color: text,
  bold: flag,
  italic: flag,
  line_height: number,
})

export type TextStyle = Read<typeof readTextStyle>

const readTableStyle = partialObject({
  header_bg: text,
  header_text: text,
  row_bg: text,
  alternate_bg: text,
  border_color: text,
})

export type TableStyle = Read<typeof readTableStyle>

// These readers return undefined for an invalid value, so that `partialObject` drops the field.
// Unlike `number`, `flag` and `text`, they don't convert other types, such as "12" to 12.
const readColor = (value: unknown) => (isDocumentColor(value) ? value : undefined)
const readNumber = (value: unknown) => (Number.isFinite(value) ? (value as number) : undefined)
const readBoolean = (value: unknown) => (typeof value === 'boolean' ? value : undefined)
const readString = (value: unknown) => (typeof value === 'string' ? value : undefined)

interface Artwork {
  data_uri: string
  name: string
}

const ARTWORK_DATA_URL = /^data:image\/(?:png|jpeg|webp);base64,/
const MAX_ARTWORK_LENGTH = 4_404_100

function readArtwork(value: unknown): Artwork | undefined {
  if (!isObjectWithFields(value)) return undefined
  const { data_uri, name } = value
  const isValid =
    typeof data_uri === 'string' &&
    data_uri.length < MAX_ARTWORK_LENGTH &&
    ARTWORK_DATA_URL.test(data_uri)
  if (!isValid) return undefined
  return { ...value, data_uri, name: typeof name === 'string' ? name : 'Document artwork' }
}

/** All fields of a design, with the function that reads each of them. */
const designFields = {
  paper: oneOf('letter', 'a4'),
  orientation: oneOf('portrait', 'landscape'),
  font: oneOf('sans', 'serif', 'mono'),
  accent: readColor,
  text_color: readColor,
  page_style: oneOf('plain', 'tinted', 'sidebar', 'banner'),
  background_color: readColor,
  background_image: readArtwork,
  background_opacity: readNumber,
  background_fit: oneOf('cover', 'contain'),
  /** Space to the left and right of the document's blocks, in millimeters. */
  margin_mm: readNumber,
  logo: readArtwork,
  logo_width: readNumber,
  /**
   * Settings of the letterhead: its layout and dividing line and, for each line of text, fields
   * such as `show_name`, `name_size` and `name_align`.
   */
  header: (value: unknown): Readonly<Fields> | undefined =>
    isObjectWithFields(value) ? value : undefined,
  header_align: oneOf('left', 'center', 'right'),
  header_graphic: readArtwork,
  header_scope: oneOf('first', 'all'),
  footer_text: readString,
  footer_graphic: readArtwork,
  footer_scope: oneOf('last', 'all'),
  page_numbers: readBoolean,
  containers: partialObject({ sections: readStyle, header: readStyle, footer: readStyle }),
  table_style: readTableStyle,
  typography: partialObject({
    headings: readTextStyle,
    paragraphs: readTextStyle,
    bullets: readTextStyle,
    tables: readTextStyle,
    footer: readTextStyle,
  }),
}

const readDesign = partialObject(designFields)

/** Appearance of a template's pages, and of all documents generated from it. */
export type Design = Read<typeof readDesign>

export type Align = NonNullable<Design['header_align']>
export type TextKind = keyof NonNullable<Design['typography']>
export type ContainerName = keyof NonNullable<Design['containers']>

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

/** Reads a design, and drops its invalid and unknown fields. */
export function readValidDesignFields(stored: Fields): Design {
  const knownFields = Object.entries(stored).filter(([name]) => Object.hasOwn(designFields, name))
  return readDesign(Object.fromEntries(knownFields))
}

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
