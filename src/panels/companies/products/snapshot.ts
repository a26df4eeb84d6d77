import {
  readAnyValue,
  flag,
  idAsIs,
  list,
  optional,
  number,
  object,
  text,
  textId,
  type Read,
} from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { readProduct, readProductStats, type CompanyProduct } from '../company.ts'
import { requestCompanies } from '../companyRequests.ts'
import { parseAmount } from '../prices.ts'
import type { ProductList } from './products.ts'

export const readPage = object({
  /** Whether the price book hasn't changed since the revision that was sent with the request. */
  unchanged: flag,
  revision: text,
  stats: readProductStats,
  products: optional(list(readProduct)),
  /** Where the next page of products starts. 0 after the last page. */
  next_cursor: number,
})

export type SnapshotPage = Read<typeof readPage>

export interface Snapshot extends ProductList {
  revision: string
}

/**
 * Loads all pages of the price book, or returns null if nothing has changed since the last time.
 * Fails if the price book changes between two pages, because the list would be inconsistent.
 */
export async function loadAllProductPages(
  loadPage: (after: number) => Promise<SnapshotPage>,
): Promise<Snapshot | null> {
  let page = await loadPage(0)
  if (page.unchanged) return null
  const { revision } = page
  const products = getProductsOrThrow(page)
  while (page.next_cursor) {
    page = await loadPage(page.next_cursor)
    if (page.revision !== revision)
      throw new Error('Products changed while loading. Refresh again to get the latest list.')
    products.push(...getProductsOrThrow(page))
  }
  return { revision, products, stats: page.stats }
}

function getProductsOrThrow({ products }: SnapshotPage) {
  if (!products) throw new Error(ERROR_MESSAGE_OPTIONS.fallbackMessage)
  return [...products]
}

const ERROR_MESSAGE_OPTIONS = {
  errorMessageSources: ['message'],
  fallbackMessage: 'Could not refresh products. Try again.',
} as const

/**
 * Loads the company's products, or returns null if the price book still has this `revision`. Pass
 * an empty revision to load it in any case.
 */
export const loadPriceBookIfChanged = (companyId: number, revision: string, signal: AbortSignal) =>
  loadAllProductPages((after) =>
    requestCompanies(path`/api/companies/${companyId}/catalog-import/snapshot`, {
      ...ERROR_MESSAGE_OPTIONS,
      query: { revision, after },
      cache: 'no-store',
      read: readPage,
      signal,
    }),
  )

const readGroup = object({ key: textId, items: list(readProduct) })

export type DuplicateGroup = Read<typeof readGroup>

const readReview = object({ revision: readAnyValue, groups: list(readGroup) })

export type DuplicateReview = Read<typeof readReview>

export const loadDuplicateProducts = (companyId: number) =>
  requestCompanies(path`/api/companies/${companyId}/catalog-import/duplicates`, {
    ...ERROR_MESSAGE_OPTIONS,
    cache: 'no-store',
    read: readReview,
  })

const readCleanup = object({ cleanup_id: idAsIs, response: text })

export type CleanupId = Read<typeof readCleanup>['cleanup_id']

export const removeDuplicateProducts = (
  companyId: number,
  revision: DuplicateReview['revision'],
  ids: readonly number[],
) =>
  idempotentRequest.create(getImportStepUrl(companyId, 'remove-duplicates'), {
    ...ERROR_MESSAGE_OPTIONS,
    json: { revision, remove_ids: ids },
    read: readCleanup,
  })

export const restoreDuplicateProducts = (companyId: number, cleanupId: CleanupId) =>
  idempotentRequest.create(getImportStepUrl(companyId, 'undo-cleanup'), {
    ...ERROR_MESSAGE_OPTIONS,
    json: { cleanup_id: cleanupId },
    read: object({ response: text }),
  })

/**
 * Sends the requests that remove duplicate products or undo the removal. If the response to a
 * removal was lost, a retry doesn't remove more products, but returns the `cleanup_id` that is
 * needed to undo it.
 */
const idempotentRequest = createIdempotentClient(requestCompanies)

const getImportStepUrl = (companyId: number, stepName: string) =>
  path`/api/companies/${companyId}/catalog-import/${stepName}`

/**
 * Returns the ids of products that are identical to an earlier one, so that they can be removed.
 */
export const findIdenticalCopyIds = (groups: readonly DuplicateGroup[]): number[] =>
  groups.flatMap(({ items }) => {
    const seen = new Set<string>()
    return items.flatMap((item) => {
      const signature = getNormalizedProductContent(item)
      const isCopy = seen.has(signature)
      seen.add(signature)
      return isCopy ? item.id : []
    })
  })

/**
 * Returns the content of a product as one text, to find duplicates. It is the same for products
 * that only differ in spacing, capitalization or fractions of a cent.
 */
function getNormalizedProductContent(product: CompanyProduct): string {
  const { name, description, category, sku, unit, quoting_permission, status } = product
  const texts = [name, description, category, sku, unit, quoting_permission, status].map((text) =>
    text.trim().replaceAll(/\s+/g, ' ').toLowerCase(),
  )
  const { price, price_range_min, price_range_max } = product
  const prices = [price, price_range_min, price_range_max].map(
    (value) => parseAmount(value)?.toFixed(2) ?? value ?? 'blank',
  )
  return JSON.stringify([...texts, ...prices])
}
