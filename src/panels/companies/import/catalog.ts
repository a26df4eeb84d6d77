import {
  readAnyValue,
  toObjectOrEmpty,
  flag,
  idAsIs,
  list,
  optional,
  number,
  oneOf,
  object,
  text,
  textId,
  type Read,
} from '../../../lib/read.ts'
import { createIdempotentClient, createRetryIdStore } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { formatMoney } from '../../../lib/money.ts'
import { requestCompanies } from '../companyRequests.ts'

const readSource = object({ id: textId, name: text })

const readKind = oneOf('product', 'service')

const readRow = object({
  row_id: idAsIs,
  name: text,
  kind: readKind,
  price: optional(number),
  price_range_min: optional(number),
  price_range_max: optional(number),
  currency: text,
  unit: text,
  price_role: text,
  description: text,
  /** The text in the imported file or service from which the item was read. */
  quote: text,
  /** Notes about the item. The service sends a single note or a list. */
  notes: (value: unknown) => list(text)([value].flat()),
})

export type CatalogRow = Read<typeof readRow>

const readReceipt = object({
  added: list(object({ kind: readKind, record: toObjectOrEmpty })),
  skipped: list(object({ name: text, reason: text })),
  warnings: list(text),
})

export type CatalogReceipt = Read<typeof readReceipt>

const readCatalogReview = object({
  import_id: idAsIs,
  revision: readAnyValue,
  status: oneOf('failed', 'reading', 'ready', 'completed'),
  /** Whether the service continues to read products in the background. */
  background: flag,
  progress: optional(
    object({
      completed_files: optional(number),
      total_files: optional(number),
      added: optional(number),
      skipped: optional(number),
      unfinished_files: number,
    }),
  ),
  rows: list(readRow),
  notes: list(text),
  next_cursor: optional(idAsIs),
  receipt: optional(readReceipt),
  error: text,
})

/**
 * Products and services that were read from a file or connected service. The user reviews them
 * before they are added.
 */
export type CatalogReview = Read<typeof readCatalogReview>

export interface CatalogRequest {
  source: string
  file_ids: number[]
  /** Where to continue reading the file or connected service. Empty for its first page. */
  cursor: string | number
}

export interface CatalogChoice {
  row_ids: readonly CatalogRow['row_id'][]
  target_kind: string
  use_cost_as_selling_price: boolean
  confirm_currency?: 'USD'
}

const ERROR_MESSAGE_OPTIONS = {
  errorMessageSources: ['message', 'error'],
  fallbackMessage: 'Could not complete this step.',
} as const

const getImportStepUrl = (companyId: number, stepName: string) =>
  path`/api/companies/${companyId}/catalog-import/${stepName}`

export async function loadImportSources(companyId: number, signal?: AbortSignal) {
  const { sources } = await requestCompanies(getImportStepUrl(companyId, 'sources'), {
    ...ERROR_MESSAGE_OPTIONS,
    read: object({ sources: list(readSource) }),
    signal,
  })
  return sources
}

/** `idempotentRequest` can't be used for extractions, because it has no way to release an ID. */
const extractionRequestIds = createRetryIdStore()

/**
 * Asks the service to extract products and services from a file or a connected account. A retry
 * sends the same request ID, because the extraction may have succeeded even though its response was
 * lost.
 */
export const extractCatalogItems = (companyId: number, request: CatalogRequest) =>
  extractionRequestIds.send(`prepare ${companyId}`, request, (request_id) =>
    requestCompanies(getImportStepUrl(companyId, 'prepare'), {
      ...ERROR_MESSAGE_OPTIONS,
      read: readCatalogReview,
      method: 'POST',
      json: { ...request, request_id },
    }),
  )

/**
 * Call this before a new extraction from the same file or connected service. Otherwise, the service
 * would treat it as a retry of the last one.
 */
export const releaseExtractionRequestId = (companyId: number) =>
  extractionRequestIds.release(`prepare ${companyId}`)

/**
 * Loads the extracted products and services, so that the user can review them. Without an id,
 * loads those of the latest import.
 */
export const loadCatalogReview = (
  companyId: number,
  importId?: CatalogReview['import_id'],
  signal?: AbortSignal,
) =>
  requestCompanies(getImportStepUrl(companyId, 'review'), {
    ...ERROR_MESSAGE_OPTIONS,
    read: readCatalogReview,
    query: { import_id: importId },
    signal,
  })

const idempotentRequest = createIdempotentClient(requestCompanies)

/** Adds the selected items to the company. */
export function importSelectedCatalogItems(
  companyId: number,
  review: CatalogReview,
  choice: CatalogChoice,
) {
  const { import_id, revision } = review
  const json = { import_id, revision, action: 'catalog', ...choice }
  return idempotentRequest.create(getImportStepUrl(companyId, 'commit'), {
    ...ERROR_MESSAGE_OPTIONS,
    json,
    read: readReceipt,
  })
}

/**
 * Returns whether the user must confirm the prices of imported items before they are used as
 * selling prices. This applies to costs, prices of unknown type and foreign currencies.
 */
export const needsPriceConfirmation = (rows: readonly CatalogRow[]): boolean =>
  rows.some(
    ({ price, price_range_min, price_role, currency }) =>
      (price ?? price_range_min ?? null) !== null &&
      (price_role !== 'selling' || currency !== 'USD'),
  )

/** Returns the details of an item to import, such as "Product · 12.50 USD · piece". */
export function formatCatalogItemDetails(row: CatalogRow): string {
  const { kind, price, price_range_min: min, price_range_max: max, currency, unit } = row
  const bounds = price === null ? [min, max] : [price]
  const amounts = bounds.map((bound) => (bound === null ? '?' : formatMoney(bound, { symbol: '' })))
  return [
    kind === 'service' ? 'Service' : 'Product',
    (price ?? min) === null
      ? 'Price not supplied'
      : `${amounts.join('–')} ${currency || '(currency unspecified)'}`,
    unit,
  ]
    .filter(Boolean)
    .join(' · ')
}

export const PRICE_ROLES: Record<string, string> = {
  supplier_cost: 'Supplier cost',
  unknown: 'Price type needs confirmation',
}
