import { parseNumericId, partialObject } from '../../../lib/read.ts'
import { normalizeForSearch, matchesNormalizedSearch } from '../../../lib/text.ts'
import { readProduct, type CompanyProduct, type ProductStats } from '../company.ts'
import { hasMatchingRow, type RowKey, type RowListState } from '../rows/rowState.ts'
import { isNewOrEdited } from '../rows/unsavedInput.ts'
import type { EditableRowsOptions } from '../rows/createEditableRows.ts'
import { createCompanyRowRequests } from '../rows/requests.ts'

/** What the assistant can tell customers about the price of a product. */
export const QUOTING_PERMISSIONS = [
  {
    value: 'reference_only',
    short: 'Reference',
    label: 'Reference Only',
    meaning: 'AI confirms but defers pricing.',
  },
  {
    value: 'range_only',
    short: 'Range',
    label: 'Range Only',
    meaning: 'AI gives approximate range.',
  },
  {
    value: 'quote_directly',
    short: 'Direct',
    label: 'Quote Directly',
    meaning: 'AI gives exact price.',
  },
]

export const PRODUCT_STATUSES = [
  { value: 'active', short: 'Active', label: 'Active' },
  { value: 'unavailable', short: 'Unavail', label: 'Unavailable' },
  { value: 'seasonal', short: 'Seasonal', label: 'Seasonal' },
  { value: 'discontinued', short: 'Discont.', label: 'Discontinued' },
]

/** Editable fields of a product. */
export const PRODUCT_FIELDS: (keyof CompanyProduct)[] = [
  'name',
  'description',
  'category',
  'sku',
  'price',
  'price_range_min',
  'price_range_max',
  'unit',
  'quoting_permission',
  'status',
]

export const PRODUCT_PAGE_SIZE = 50

export const getProductRowsOptions = (
  companyId: number,
  onWrite: () => void,
): EditableRowsOptions<CompanyProduct> => ({
  ...createCompanyRowRequests<CompanyProduct>({
    companyId,
    list: 'products',
    getRows: ({ products }) => products,
    fieldNames: PRODUCT_FIELDS,
    readCreatedRow(response) {
      // Only use the fields that the response contains. It may only contain the id.
      const storedValues = partialObject(readProduct.shape)(response['product'])
      const id = storedValues.id ?? parseNumericId(response['id'])
      return id ? { ...storedValues, id } : {}
    },
  }),
  createBlankRow: () => ({
    id: 0,
    name: '',
    description: '',
    category: '',
    sku: '',
    price: null,
    price_range_min: null,
    price_range_max: null,
    unit: '',
    quoting_permission: 'reference_only',
    status: 'active',
    source: 'manual',
  }),
  validate: ({ name }) => (name.trim() ? null : 'Product name is required'),
  deleteQuestion: 'Delete this product?',
  onWrite,
  numericFields: ['price', 'price_range_min', 'price_range_max'],
})

export interface ProductList {
  products: CompanyProduct[]
  stats: ProductStats
}

/** Returns whether a product has unsaved changes or is being saved. */
export const hasUnsavedProducts = (state: RowListState<CompanyProduct>): boolean =>
  hasMatchingRow(state, (row) => isNewOrEdited(row) || row.saving)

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
