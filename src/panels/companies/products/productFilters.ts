import { matchesNormalizedSearch, normalizeForSearch } from '../../../lib/text.ts'
import type { CompanyProduct } from '../company.ts'
import type { RowKey, RowListState } from '../rows/rowState.ts'
import { isNewOrEdited } from '../rows/unsavedInput.ts'

export interface ProductFilters {
  search: string
  category: string
  status: string
}

export const NO_FILTERS: ProductFilters = { search: '', category: '', status: '' }

/**
 * Returns the keys of the products that match the search and filters. Compares the saved values, so
 * that products don't disappear while they are edited. Products with unsaved changes or errors are
 * always included.
 */
export function filterProductKeys(
  { keys, rows }: RowListState<CompanyProduct>,
  { search, category, status }: ProductFilters,
): readonly RowKey[] {
  const query = normalizeForSearch(search.trim())
  if (!query && !category && !status) return keys
  return keys.filter((key) => {
    const row = rows.get(key)
    if (!row) return false
    const { saved, error } = row
    const isMatch =
      (!query || matchesNormalizedSearch(getProductSearchText(saved), query)) &&
      (!category || saved.category.trim() === category) &&
      (!status || saved.status === status)
    return isMatch || isNewOrEdited(row) || error !== null
  })
}

/**
 * Normalized search text of each product. It is cached, because every keystroke in a table cell
 * filters all products again.
 */
const searchTexts = new WeakMap<CompanyProduct, string>()

function getProductSearchText(product: CompanyProduct): string {
  const { name, description, category, sku } = product
  const text =
    searchTexts.get(product) ?? normalizeForSearch([name, description, category, sku].join('\n'))
  searchTexts.set(product, text)
  return text
}

/**
 * Creates a function that returns the categories of all products. It only recomputes them after
 * saved values have changed.
 */
export function buildCachedCategoriesSelector(): (state: RowListState<CompanyProduct>) => string[] {
  let cached: { cacheVersion: number; categories: string[] } | null = null
  return ({ rows, cacheVersion }) => {
    if (cached?.cacheVersion === cacheVersion) return cached.categories
    const all = new Set([...rows.values()].map(({ saved }) => saved.category.trim()))
    const categories = [...all].filter(Boolean).toSorted((a, b) => a.localeCompare(b))
    cached = { cacheVersion, categories }
    return categories
  }
}
