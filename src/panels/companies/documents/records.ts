/** Flags come as numbers or as truth values. */
type Flag = 0 | 1 | boolean

export interface Recipient {
  name: string
  address: string
  email: string
}

/** A line keeps all that its entry in the price book says. */
export interface LineItem {
  name: string
  unit?: string | null
  /** Missing counts as one. */
  qty?: number
  price?: number | string | null
  [other: string]: unknown
}

export interface TierOption {
  name: string
  items: LineItem[]
  recommended?: boolean
}

/** How one kind of box on the page looks. What is missing leaves the look of the level below. */
export interface ContainerStyle {
  background?: string
  border_color?: string
  border_width?: number
  radius?: number
  spacing?: string
  padding_top?: number
  padding_bottom?: number
  padding_left?: number
  padding_right?: number
  space_before?: number
  space_after?: number
}

export interface BlockConfig {
  items?: LineItem[]
  options?: TierOption[]
  prepared_for?: Partial<Recipient>
  surface?: ContainerStyle
  page_break_before?: boolean
  design?: unknown
  design_import?: DesignImport
  artwork_pages?: { name?: string; data_uri: string }[]
  document_override?: boolean
  [other: string]: unknown
}

/** What the service could take over from an imported document. */
export interface DesignImport {
  source_file_id?: number
  mode?: string
  pages?: number[]
  limitations?: string[]
}

export interface BlockClause {
  id: number
  slug?: string | null
  title: string
  body: string
  jurisdiction?: string | null
  is_stock?: Flag
}

/** One section of a template or a document. */
export interface DocumentBlock {
  id: number
  block_type: string
  title?: string | null
  body?: string | null
  is_visible: Flag
  config?: BlockConfig | null
  clause?: BlockClause | null
  clause_id?: number | null
  jurisdiction?: string | null
  /** Shows this one of its options alone. */
  tier?: string | null
  editor_key?: string
  sort_order?: number
  source?: string | null
  is_conditional?: Flag
}

/** Sample data with which the service fills the page of a template. */
export interface PagePreview {
  company?: Partial<CompanyLines>
  line_items?: LineItem[]
  tiers?: { name: string; item?: string; price?: number | string; recommended?: boolean }[]
  /** The sign before amounts. */
  currency?: string
  has_data?: boolean
  subtotal?: number
}

/** What the letterhead says. */
export interface CompanyLines {
  name: string
  website: string
  address: string
  phone: string
  email: string
}

export interface DocumentTemplate {
  id: number
  name: string
  doc_type: string
  status: string
  is_default?: Flag
  brand_name?: string | null
  block_count?: number
}

export interface OpenTemplate extends DocumentTemplate {
  blocks: DocumentBlock[]
  preview?: PagePreview
  document_meta?: DocumentMeta
  default_config?: unknown
}

export interface DocumentMeta {
  doc_number?: string | null
  date?: string | null
}

export interface Clause extends BlockClause {
  category?: string | null
  doc_type?: string | null
  source?: string | null
  review_status?: string | null
}

/** A document that was made for a customer, as lists show it. */
export interface GeneratedDocument {
  id: number
  name: string
  doc_type: string
  doc_number?: string | null
  status: string
  created_at: string
  recipient_name?: string | null
  recipient_email?: string | null
  total_amount?: number | string | null
  generated_by_name?: string | null
}

/** The same with all that its page shows. */
export interface OpenDocument extends GeneratedDocument {
  template_id?: number | null
  /** The whole page, as the service prints it. */
  html?: string | null
  qv_file_id?: number | null
  editor: {
    blocks: DocumentBlock[]
    vars?: Record<string, string | null | undefined>
    template?: { id?: number; brand_name?: string | null }
    preview?: PagePreview
    snapshot_source?: string | null
  }
}
