import {
  asIs,
  flag,
  id,
  idOf,
  list,
  maybe,
  number,
  record,
  settings,
  text,
  type Read,
} from '../../../lib/read.ts'

/** As the service writes it. */
const bit = (value: unknown): 0 | 1 => (flag(value) ? 1 : 0)

const readRecipient = record({ name: text, address: text, email: text })

export type Recipient = Read<typeof readRecipient>

/** Numbers, or what somebody has typed: "on request". */
const amount = (value: unknown): number | string | null =>
  typeof value === 'number' || typeof value === 'string' ? value : null

/** A line keeps all that its entry in the price book says. */
export const readLine = record({
  name: text,
  unit: text,
  /** Null counts as one. */
  qty: amount,
  price: amount,
})

export type LineItem = Read<typeof readLine>

const readTier = record({ name: text, items: list(readLine), recommended: flag })

export type TierOption = Read<typeof readTier>

/** How one kind of box on the page looks. What is missing leaves the look of the level below. */
export const readStyle = settings({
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

const readConfig = settings({
  items: list(readLine),
  options: list(readTier),
  prepared_for: readRecipient,
  surface: readStyle,
  page_break_before: flag,
  /** See `readDocumentDesign`. */
  design: settings({}),
  /** What the service could take over from an imported document. */
  design_import: record({
    source_file_id: maybe(id),
    mode: text,
    pages: list(number),
    limitations: list(text),
  }),
  artwork_pages: list(record({ name: text, data_uri: text })),
  document_override: flag,
})

export type BlockConfig = Read<typeof readConfig>

const clauseFields = {
  id,
  slug: maybe(text),
  title: text,
  body: text,
  jurisdiction: maybe(text),
  is_stock: bit,
}

/** One section of a template or a document. */
export const readBlock = record({
  /** Below 0 for one that the service doesn't have yet. */
  id: (value: unknown) =>
    Number.isSafeInteger(value) ? Number(value) : (idOf(value) ?? undefined),
  block_type: text,
  title: maybe(text),
  body: maybe(text),
  is_visible: bit,
  config: maybe(readConfig),
  clause: maybe(record(clauseFields)),
  clause_id: maybe(id),
  jurisdiction: maybe(text),
  /** Shows this one of its options alone. */
  tier: maybe(text),
  /** See `withOwnKeys`. */
  editor_key: text,
  sort_order: maybe(number),
  source: maybe(text),
  is_conditional: bit,
})

export type DocumentBlock = Read<typeof readBlock>

/** They go back as a whole: a list that can't be read is never taken for an empty one. */
const blocks = (value: unknown) =>
  Array.isArray(value) ? withOwnKeys(list(readBlock)(value)) : undefined

/**
 * Older sections may have no key, or the same as another: whoever goes by it would lose one. They get
 * one from their id, which stays the same wherever others move them.
 */
function withOwnKeys(sections: DocumentBlock[]): DocumentBlock[] {
  const keys = sections.map(({ editor_key }) => editor_key)
  return sections.map((section) => {
    const { id, editor_key: key } = section
    const isOwn = key !== '' && keys.indexOf(key) === keys.lastIndexOf(key)
    return isOwn ? section : { ...section, editor_key: `${key || 'section'}-${id}` }
  })
}

/** What the letterhead says. */
const readCompanyLines = record({
  name: text,
  website: text,
  address: text,
  phone: text,
  email: text,
})

export type CompanyLines = Read<typeof readCompanyLines>

/** Sample data with which the service fills the page of a template. */
export const readPreview = record({
  company: readCompanyLines,
  line_items: list(readLine),
  tiers: list(record({ name: text, item: text, price: amount, recommended: flag })),
  /** The sign before amounts. */
  currency: (value: unknown) => text(value) || '$',
  has_data: flag,
  subtotal: maybe(number),
})

export type PagePreview = Read<typeof readPreview>

export const NO_PREVIEW = readPreview({})

export const readMeta = record({ doc_number: text, date: text })

export type DocumentMeta = Read<typeof readMeta>

const templateFields = {
  id,
  name: text,
  doc_type: text,
  status: text,
  is_default: flag,
  brand_name: text,
  block_count: maybe(number),
}

export const readTemplate = record(templateFields)

export type DocumentTemplate = Read<typeof readTemplate>

export const readOpenTemplate = record({
  ...templateFields,
  blocks,
  /** Not all answers to a change bring it. */
  preview: maybe(readPreview),
  document_meta: readMeta,
  /** See `isBrandDefault`. */
  default_config: asIs,
})

export type OpenTemplate = Read<typeof readOpenTemplate>

export const readClause = record({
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
  total_amount: maybe(number),
  generated_by_name: text,
}

/** A document that was made for a customer, as lists show it. */
export const readGenerated = record(documentFields)

export type GeneratedDocument = Read<typeof readGenerated>

/** The same with all that its page shows. */
export const readOpenDocument = record({
  ...documentFields,
  /** The whole page, as the service prints it. */
  html: text,
  qv_file_id: maybe(id),
  editor: record({
    blocks,
    vars: settings({ date: text, client_name: text, client_address: text, client_email: text }),
    template: record({ brand_name: text }),
    preview: readPreview,
    snapshot_source: text,
  }),
})

export type OpenDocument = Read<typeof readOpenDocument>
