import { flag, list, number, object, optional, text, type Read } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { readProduct, readProductStats } from '../company.ts'
import { requestCompanies } from '../companyRequests.ts'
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
