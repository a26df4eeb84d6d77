import {
  flag,
  isObjectWithFields,
  number,
  oneOf,
  partialObject,
  text,
  type Fields,
  type Read,
} from '../../../../lib/read.ts'
import { readStyle } from '../records.ts'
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

// `number`, `flag` and `text` convert other types, such as "12" to 12. The strict readers return
// undefined for them, which removes the field.
const strictNumber = (value: unknown) => (Number.isFinite(value) ? (value as number) : undefined)
const strictBoolean = (value: unknown) => (typeof value === 'boolean' ? value : undefined)
const strictText = (value: unknown) => (typeof value === 'string' ? value : undefined)
const readColor = (value: unknown) => (isDocumentColor(value) ? value : undefined)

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
  background_opacity: strictNumber,
  background_fit: oneOf('cover', 'contain'),
  /** Space to the left and right of the document's blocks, in millimeters. */
  margin_mm: strictNumber,
  logo: readArtwork,
  logo_width: strictNumber,
  /**
   * Settings of the letterhead: its layout and dividing line and, for each line of text, fields
   * such as `show_name`, `name_size` and `name_align`.
   */
  header: (value: unknown): Readonly<Fields> | undefined =>
    isObjectWithFields(value) ? value : undefined,
  header_align: oneOf('left', 'center', 'right'),
  header_graphic: readArtwork,
  header_scope: oneOf('first', 'all'),
  footer_text: strictText,
  footer_graphic: readArtwork,
  footer_scope: oneOf('last', 'all'),
  page_numbers: strictBoolean,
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

/** Reads a design, and drops its invalid and unknown fields. */
export function readValidDesignFields(stored: Fields): Design {
  const knownFields = Object.entries(stored).filter(([name]) => Object.hasOwn(designFields, name))
  return readDesign(Object.fromEntries(knownFields))
}
