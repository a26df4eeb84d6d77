import { createOnce, createRetryIds } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { askCompanies, type CompanyProduct, type CompanyService } from '../company.ts'

/** Where a list can be read from, beside the user's files. */
export interface CatalogSource {
  id: string
  name: string
}

export interface CatalogRow {
  row_id: string
  name: string
  kind: 'service' | 'product'
  price?: number | null
  price_range_min?: number | null
  price_range_max?: number | null
  currency?: string | null
  unit?: string | null
  price_role: string
  description?: string | null
  /** Where in the source it stands. */
  quote?: string | null
  notes?: string[] | string | null
}

export interface CatalogReceipt {
  added?: { kind: 'service' | 'product'; id: number; record: CompanyService | CompanyProduct }[]
  skipped?: { name: string; reason: string }[]
  warnings?: string[]
}

/** What was read of a source, for the user to look over before any of it is added. */
export interface CatalogReview {
  import_id: string
  revision: number | string
  status: 'reading' | 'ready' | 'completed' | 'failed'
  /** The service goes on reading by itself. */
  background?: boolean
  progress?: {
    completed_files: number
    total_files: number
    added: number
    skipped: number
    unfinished_files: number
  }
  rows?: CatalogRow[]
  notes?: string[]
  next_cursor?: string | number | null
  receipt?: CatalogReceipt | null
  error?: string | null
}

export interface CatalogRequest {
  source: string
  file_ids: number[]
  /** Empty for the first page of a source. */
  cursor: string | number
}

export interface CatalogChoice {
  row_ids: readonly string[]
  target_kind: string
  use_cost_as_selling_price: boolean
  confirm_currency?: 'USD'
}

const WORDING = { errors: ['message', 'error'], fallback: 'Could not complete this step.' } as const

const step = (companyId: number, name: string) =>
  path`/api/companies/${companyId}/catalog-import/${name}`

export async function loadSources(companyId: number, signal?: AbortSignal) {
  const { sources } = await askCompanies<{ sources?: CatalogSource[] }>(
    step(companyId, 'sources'),
    { ...WORDING, signal },
  )
  return sources ?? []
}

const once = createOnce(askCompanies)
const retryIds = createRetryIds()

/** The same source again after a failure is the same request: it may have been read all the same. */
export const prepareImport = (companyId: number, request: CatalogRequest) =>
  retryIds.send(`prepare ${companyId}`, request, (request_id) =>
    askCompanies<CatalogReview>(step(companyId, 'prepare'), {
      ...WORDING,
      method: 'POST',
      json: { ...request, request_id },
    }),
  )

/** The next reading is another one, whatever is read. */
export const startAnew = (companyId: number) => retryIds.release(`prepare ${companyId}`)

/** Without an id the latest review. */
export const loadReview = (companyId: number, importId?: string, signal?: AbortSignal) =>
  askCompanies<CatalogReview>(step(companyId, 'review'), {
    ...WORDING,
    query: { import_id: importId },
    signal,
  })

export function commitImport(companyId: number, review: CatalogReview, choice: CatalogChoice) {
  const { import_id, revision } = review
  const json = { import_id, revision, action: 'catalog', ...choice }
  return once<CatalogReceipt>(step(companyId, 'commit'), { ...WORDING, json })
}

/** Costs, prices of unknown meaning and other currencies aren't taken for prices without a word. */
export const needsConfirmation = (rows: readonly CatalogRow[]): boolean =>
  rows.some(
    ({ price, price_range_min, price_role, currency }) =>
      (price ?? price_range_min ?? null) !== null &&
      (price_role !== 'selling' || currency !== 'USD'),
  )

/** "Product · 12.50 USD · piece" */
export function describeRow(row: CatalogRow): string {
  const { kind, price, price_range_min: min, price_range_max: max, currency, unit } = row
  const range = min === null || min === undefined ? null : `${min}–${max ?? '?'}`
  const amount = price ?? range
  return [
    kind === 'service' ? 'Service' : 'Product',
    amount === null ? 'Price not supplied' : `${amount} ${currency || '(currency unspecified)'}`,
    unit,
  ]
    .filter(Boolean)
    .join(' · ')
}

export const PRICE_ROLES: Record<string, string> = {
  supplier_cost: 'Supplier cost',
  unknown: 'Price type needs confirmation',
}
