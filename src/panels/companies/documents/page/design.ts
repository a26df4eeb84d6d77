import {
  flag,
  isObjectWithFields,
  number,
  partialObject,
  text,
  parseJsonIfText,
  type Read,
} from '../../../../lib/read.ts'
import { readStyle, type ContainerStyle, type DocumentBlock } from '../records.ts'
import { isDocumentColor } from '../vocabulary.ts'

/** Fields of a design that only accept certain values. */
const CHOICES = {
  paper: ['letter', 'a4'],
  orientation: ['portrait', 'landscape'],
  font: ['sans', 'serif', 'mono'],
  header_align: ['left', 'center', 'right'],
  page_style: ['plain', 'tinted', 'sidebar', 'banner'],
  background_fit: ['cover', 'contain'],
  header_scope: ['first', 'all'],
  footer_scope: ['last', 'all'],
} as const

type Choices = { [Name in keyof typeof CHOICES]: (typeof CHOICES)[Name][number] }

export type Align = Choices['header_align']

/** For each field that isn't in `CHOICES`: a function that returns whether its value is valid. */
const CHECKS = {
  accent: isDocumentColor,
  text_color: isDocumentColor,
  background_color: isDocumentColor,
  margin_mm: Number.isFinite,
  logo_width: Number.isFinite,
  background_opacity: Number.isFinite,
  page_numbers: (value: unknown) => typeof value === 'boolean',
  footer_text: (value: unknown) => typeof value === 'string',
  header: isObjectWithFields,
  containers: isObjectWithFields,
  table_style: isObjectWithFields,
  typography: isObjectWithFields,
}

function isValidDesignField(name: string, value: unknown): boolean {
  if (Object.hasOwn(CHOICES, name)) {
    const choices: readonly unknown[] = CHOICES[name as keyof Choices]
    return choices.includes(value)
  }
  return Object.hasOwn(CHECKS, name) && CHECKS[name as keyof typeof CHECKS](value)
}

export const ARTWORK_SLOTS = [
  { slot: 'logo', label: 'Company logo' },
  { slot: 'header_graphic', label: 'Header graphic' },
  { slot: 'footer_graphic', label: 'Footer graphic' },
  { slot: 'background_image', label: 'Background / watermark' },
] as const

export type ArtworkSlot = (typeof ARTWORK_SLOTS)[number]['slot']

interface Artwork {
  data_uri: string
  name: string
}

export const HEADER_LINES = ['name', 'website', 'address', 'phone', 'email'] as const
export type HeaderLine = (typeof HEADER_LINES)[number]

/**
 * Settings of a document's letterhead: its layout and dividing line and, for each line of text,
 * fields such as `show_name`, `name_size` and `name_align`.
 */
type HeaderSettings = Readonly<Record<string, unknown>>

export type TextKind = 'headings' | 'paragraphs' | 'bullets' | 'tables' | 'footer'

export type Scope = 'sections' | 'header' | 'footer'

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

const readStyles = partialObject({
  containers: partialObject({ sections: readStyle, header: readStyle, footer: readStyle }),
  table_style: readTableStyle,
  typography: partialObject({
    headings: readTextStyle,
    paragraphs: readTextStyle,
    bullets: readTextStyle,
    tables: readTextStyle,
    footer: readTextStyle,
  }),
})

/** Appearance of a template's pages, and of all documents generated from it. */
export interface Design extends Partial<Choices>, Partial<Record<ArtworkSlot, Artwork>> {
  accent?: string
  text_color?: string
  background_color?: string
  /** Space to the left and right of the document's blocks, in millimeters. */
  margin_mm?: number
  logo_width?: number
  background_opacity?: number
  page_numbers?: boolean
  footer_text?: string
  header?: HeaderSettings
  containers?: Partial<Record<Scope, ContainerStyle>>
  table_style?: TableStyle
  typography?: Partial<Record<TextKind, TextStyle>>
}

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
export function readValidDesignFields(stored: Record<string, unknown>): Design {
  const validFields = Object.entries(stored).filter(([name, value]) =>
    isValidDesignField(name, value),
  )
  return {
    // `readStyles` drops invalid fields within the styles, and keeps all other fields as they are.
    ...readStyles(Object.fromEntries(validFields)),
    ...readArtwork(stored),
  }
}

const readArtwork = (stored: Record<string, unknown>): Partial<Record<ArtworkSlot, Artwork>> =>
  Object.fromEntries(
    ARTWORK_SLOTS.flatMap(({ slot }) => {
      const artwork = stored[slot]
      if (!isValidArtwork(artwork)) return []
      const name = typeof artwork.name === 'string' ? artwork.name : 'Document artwork'
      return [[slot, { ...artwork, name }]]
    }),
  )

const ARTWORK_DATA_URL = /^data:image\/(?:png|jpeg|webp);base64,/
const MAX_ARTWORK_LENGTH = 4_404_100

function isValidArtwork(value: unknown): value is Artwork {
  if (!isObjectWithFields(value)) return false
  const { data_uri } = value
  return (
    typeof data_uri === 'string' &&
    data_uri.length < MAX_ARTWORK_LENGTH &&
    ARTWORK_DATA_URL.test(data_uri)
  )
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
