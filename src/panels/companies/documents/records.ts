import {
  readAnyValue,
  flag,
  id,
  parseNumericId,
  list,
  optional,
  number,
  object,
  partialObject,
  text,
  type Read,
} from '../../../lib/read.ts'

/** Reads a boolean as 0 or 1, because the service expects this format. */
const readFlagAsBit = (value: unknown): 0 | 1 => (flag(value) ? 1 : 0)

const readRecipient = object({ name: text, address: text, email: text })

export type Recipient = Read<typeof readRecipient>

/** Reads a price or quantity, which can be a number, or free text such as "on request". */
const readAmount = (value: unknown): number | string | null =>
  typeof value === 'number' || typeof value === 'string' ? value : null

/**
 * Reads a line item of a document, with its price and quantity. Keeps the unknown fields of its
 * price book entry.
 */
export const readLineItem = object({
  name: text,
  unit: text,
  /** Quantity. Null counts as 1. */
  qty: readAmount,
  price: readAmount,
})

export type LineItem = Read<typeof readLineItem>

const readPriceTier = object({ name: text, items: list(readLineItem), recommended: flag })

export type TierOption = Read<typeof readPriceTier>

/**
 * Reads the style of a box in a document, for example of a single block. Missing fields are
 * inherited from the style for all blocks.
 */
export const readStyle = partialObject({
  background: text,
  border_color: text,
  border_width: number,
  radius: number,
  spacing: text,
  padding_top: number,
  padding_bottom: number,
  padding_left: number,
  padding_right: number,
  space_before: number,
  space_after: number,
})

export type ContainerStyle = Read<typeof readStyle>

const readConfig = partialObject({
  items: list(readLineItem),
  options: list(readPriceTier),
  prepared_for: readRecipient,
  surface: readStyle,
  page_break_before: flag,
  /**
   * Appearance of the whole document. Only the block with the letterhead contains it. See
   * `readDocumentDesign`.
   */
  design: partialObject({}),
  /** What the service could import from the uploaded document on which the template is based. */
  design_import: object({
    source_file_id: optional(id),
    mode: text,
    pages: list(number),
    limitations: list(text),
  }),
  artwork_pages: list(object({ name: text, data_uri: text })),
  document_override: flag,
})

export type BlockConfig = Read<typeof readConfig>

const clauseFields = {
  id,
  slug: optional(text),
  title: text,
  body: text,
  jurisdiction: optional(text),
  is_stock: readFlagAsBit,
}

/** One part of a template or document, such as its prices. The app's texts call it a section. */
export const readBlock = object({
  /** Id of the block. Negative until the service has saved it. */
  id: (value: unknown) =>
    Number.isSafeInteger(value) ? Number(value) : (parseNumericId(value) ?? undefined),
  block_type: text,
  title: optional(text),
  body: optional(text),
  is_visible: readFlagAsBit,
  config: optional(readConfig),
  clause: optional(object(clauseFields)),
  clause_id: optional(id),
  jurisdiction: optional(text),
  /** Name of the price tier to show: "Good", "Better" or "Best". Null shows all of them. */
  tier: optional(text),
  /** Identifies the block when changes are merged. See `ensureUniqueBlockKeys`. */
  editor_key: text,
  sort_order: optional(number),
  source: optional(text),
  is_conditional: readFlagAsBit,
})

export type DocumentBlock = Read<typeof readBlock>

/**
 * Reads the blocks of a document. If the list can't be read, the whole document is rejected. With
 * an empty list instead, the next save would delete all blocks.
 */
const readDocumentBlocks = (value: unknown) =>
  Array.isArray(value) ? ensureUniqueBlockKeys(list(readBlock)(value)) : undefined

/**
 * Gives each block of a document its own key. Older blocks may have no key or share one, and
 * merging by key would lose one of them. Their new key is based on their id, so it stays the same
 * if colleagues move them.
 */
function ensureUniqueBlockKeys(blocks: DocumentBlock[]): DocumentBlock[] {
  const keys = blocks.map(({ editor_key }) => editor_key)
  return blocks.map((block) => {
    const { id, editor_key: key } = block
    const isUnique = key !== '' && keys.indexOf(key) === keys.lastIndexOf(key)
    return isUnique ? block : { ...block, editor_key: `${key || 'section'}-${id}` }
  })
}

/** Reads the company details in a document's letterhead. */
const readLetterheadDetails = object({
  name: text,
  website: text,
  address: text,
  phone: text,
  email: text,
})

export type LetterheadDetails = Read<typeof readLetterheadDetails>

/** Reads the sample data with which the editor displays a document template. */
export const readPagePreview = object({
  company: readLetterheadDetails,
  line_items: list(readLineItem),
  tiers: list(object({ name: text, item: text, price: readAmount, recommended: flag })),
  /** Currency symbol that is displayed before amounts. */
  currency: (value: unknown) => text(value) || '$',
  has_data: flag,
  subtotal: optional(number),
})

export type PagePreview = Read<typeof readPagePreview>

export const NO_PREVIEW = readPagePreview({})

export const readMeta = object({ doc_number: text, date: text })

export type DocumentMeta = Read<typeof readMeta>

const templateFields = {
  id,
  name: text,
  doc_type: text,
  status: text,
  is_default: flag,
  brand_name: text,
  block_count: optional(number),
}

export const readTemplate = object(templateFields)

export type DocumentTemplate = Read<typeof readTemplate>

export const readOpenTemplate = object({
  ...templateFields,
  blocks: readDocumentBlocks,
  /**
   * Sample data with which the template is displayed. Some responses to a change don't include it.
   */
  preview: optional(readPagePreview),
  document_meta: readMeta,
  /**
   * Settings that include whether new templates start with the style of this one. See
   * `isDefaultDesignForNewTemplates`.
   */
  default_config: readAnyValue,
})

export type OpenTemplate = Read<typeof readOpenTemplate>

export const readClause = object({
  ...clauseFields,
  category: text,
  doc_type: text,
  source: text,
  review_status: text,
})

export type Clause = Read<typeof readClause>

const documentFields = {
  id,
  name: text,
  doc_type: text,
  doc_number: text,
  status: text,
  created_at: text,
  recipient_name: text,
  recipient_email: text,
  total_amount: optional(number),
  generated_by_name: text,
}

/** Reads a document that was generated for a customer, with the fields that lists show. */
export const readGeneratedDocument = object(documentFields)

export type GeneratedDocument = Read<typeof readGeneratedDocument>

/** Reads a document that was generated for a customer, with its whole content. */
export const readOpenDocument = object({
  ...documentFields,
  /** HTML of the whole document, for printing. */
  html: text,
  qv_file_id: optional(id),
  editor: object({
    blocks: readDocumentBlocks,
    vars: partialObject({
      date: text,
      client_name: text,
      client_address: text,
      client_email: text,
    }),
    template: object({ brand_name: text }),
    preview: readPagePreview,
    snapshot_source: text,
  }),
})

export type OpenDocument = Read<typeof readOpenDocument>
