import { createOnce } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { askCompanies, type CompanyProduct, type ProductStats } from '../company.ts'
import type { ProductList } from './products.ts'

export interface SnapshotPage {
  /** The price book is still at the revision that was asked about. */
  unchanged?: boolean
  revision: string
  stats: ProductStats
  products: CompanyProduct[]
  /** Where the next page begins; 0 or missing after the last one. */
  next_cursor?: number
}

export interface Snapshot extends ProductList {
  revision: string
}

/** The whole price book, page by page, or null when nothing has changed. Half a list is none. */
export async function readSnapshot(
  loadPage: (after: number) => Promise<SnapshotPage>,
): Promise<Snapshot | null> {
  let page = await loadPage(0)
  if (page.unchanged) return null
  const { revision } = page
  const products = [...page.products]
  while (page.next_cursor) {
    page = await loadPage(page.next_cursor)
    if (page.revision !== revision)
      throw new Error('Products changed while loading. Refresh again to get the latest list.')
    products.push(...page.products)
  }
  return { revision, products, stats: page.stats }
}

const WORDING = {
  errors: ['message'],
  fallback: 'Could not refresh products. Try again.',
} as const

/** An empty revision asks for the list in any case. */
export const loadSnapshot = (companyId: number, revision: string, signal: AbortSignal) =>
  readSnapshot((after) =>
    askCompanies<SnapshotPage>(path`/api/companies/${companyId}/catalog-import/snapshot`, {
      ...WORDING,
      query: { revision, after },
      cache: 'no-store',
      signal,
    }),
  )

export interface DuplicateGroup {
  key: string
  items: CompanyProduct[]
}

export interface DuplicateReview {
  revision: string
  groups: DuplicateGroup[]
}

export const loadDuplicates = (companyId: number) =>
  askCompanies<DuplicateReview>(path`/api/companies/${companyId}/catalog-import/duplicates`, {
    ...WORDING,
    cache: 'no-store',
  })

export const removeDuplicates = (companyId: number, revision: string, ids: readonly number[]) =>
  clean<{ cleanup_id: string; response: string }>(companyId, 'remove-duplicates', {
    revision,
    remove_ids: ids,
  })

export const undoCleanup = (companyId: number, cleanupId: string) =>
  clean<{ response: string }>(companyId, 'undo-cleanup', { cleanup_id: cleanupId })

const once = createOnce(askCompanies)

/** Without its answer a cleanup can't be undone: the next press asks for that of the same one. */
const clean = <Answer>(companyId: number, step: string, json: object) =>
  once<Answer>(path`/api/companies/${companyId}/catalog-import/${step}`, { ...WORDING, json })

/** Of each set of identical copies all but the first. */
export const identicalCopies = (groups: readonly DuplicateGroup[]): number[] =>
  groups.flatMap(({ items }) => {
    const seen = new Set<string>()
    return items.flatMap((item) => {
      const signature = signatureOf(item)
      const isCopy = seen.has(signature)
      seen.add(signature)
      return isCopy ? item.id : []
    })
  })

/** Two that say the same in other spacing, capitals or decimals are identical. */
function signatureOf(product: CompanyProduct): string {
  const { name, description, category, sku, unit, quoting_permission, status } = product
  const texts = [name, description, category, sku, unit, quoting_permission, status].map((text) =>
    (text ?? '').trim().replaceAll(/\s+/g, ' ').toLowerCase(),
  )
  const { price, price_range_min, price_range_max } = product
  const prices = [price, price_range_min, price_range_max].map((value) =>
    value === null || value === undefined || value === '' ? 'blank' : Number(value).toFixed(2),
  )
  return JSON.stringify([...texts, ...prices])
}
