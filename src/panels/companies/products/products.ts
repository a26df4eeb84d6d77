import { parseNumericId, partialObject, type Fields } from '../../../lib/read.ts'
import { readProduct, type CompanyProduct, type ProductStats } from '../company.ts'
import { hasMatchingRow, type RowListState } from '../rows/rowState.ts'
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
      // The response may only contain some of the fields, such as the id.
      const storedValues = readGivenProductFields(response['product'])
      const id = storedValues.id ?? parseNumericId(response['id'])
      return id ? { ...storedValues, id } : {}
    },
  }),
  createBlankRow: () => ({
    // New rows have the id 0 until they are saved.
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

/**
 * Reads a product that the guided setup suggests. Returns the input for a new row. The suggested
 * quoting permission is ignored, because the company has chosen its own.
 */
export function readSuggestedProduct(values: Fields): Partial<CompanyProduct> {
  const { quoting_permission: _, ...suggestion } = readGivenProductFields(values)
  return { ...suggestion, id: 0, status: 'active', source: 'manual' }
}

/** Leaves out missing fields, unlike `readProduct`. */
const readGivenProductFields = partialObject(readProduct.shape)

export interface ProductList {
  products: CompanyProduct[]
  stats: ProductStats
}

/** Returns whether a product has unsaved changes or is being saved. */
export const hasUnsavedProducts = (state: RowListState<CompanyProduct>): boolean =>
  hasMatchingRow(state, (row) => isNewOrEdited(row) || row.saving)
