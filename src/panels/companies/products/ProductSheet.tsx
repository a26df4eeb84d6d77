import { Badge, HintText, type TableSort } from '../../../kit/ui/index.ts'
import type { CompanyProduct } from '../company.ts'
import type { RowKey } from '../rows/rowState.ts'
import type { EditableRows } from '../rows/createEditableRows.ts'
import { EditableRowsTable, type RowColumn } from '../rows/EditableRowsTable.tsx'
import { PRODUCT_STATUSES, QUOTING_PERMISSIONS } from './products.ts'

/**
 * Returns the options of a menu with their short labels, because table cells only have space for
 * one word.
 */
const getOptionsWithShortLabels = (options: readonly { value: string; short: string }[]) =>
  options.map(({ value, short }) => ({ value, label: short }))

/**
 * Columns of the product table. Prices come before other details, because tablets only have space
 * for the first columns.
 */
const COLUMNS: readonly RowColumn<CompanyProduct>[] = [
  { name: 'Name', field: 'name', size: 26, kind: 'text' },
  { name: 'Price', field: 'price', size: 7, kind: 'price' },
  { name: 'Min', field: 'price_range_min', size: 7, kind: 'price' },
  { name: 'Max', field: 'price_range_max', size: 7, kind: 'price' },
  { name: 'Unit', field: 'unit', size: 8, kind: 'text' },
  { name: 'Description', field: 'description', size: 16, kind: 'text' },
  { name: 'Category', field: 'category', size: 12, kind: 'text' },
  { name: 'SKU', field: 'sku', size: 9, kind: 'text' },
  {
    name: 'Quote Perm.',
    field: 'quoting_permission',
    size: 13,
    kind: 'menu',
    options: getOptionsWithShortLabels(QUOTING_PERMISSIONS),
  },
  {
    name: 'Status',
    field: 'status',
    size: 11,
    kind: 'menu',
    options: getOptionsWithShortLabels(PRODUCT_STATUSES),
  },
  {
    name: 'Source',
    field: 'source',
    size: 7,
    show: (source) => <Badge>{source === 'csv_import' ? 'CSV' : 'Manual'}</Badge>,
  },
]

interface ProductSheetProps {
  rows: EditableRows<CompanyProduct>
  /** Keys of the products on the current page of the table. */
  keys: readonly RowKey[]
  isFiltered: boolean
  onSort: (sort: TableSort) => void
}

export const ProductSheet = ({ rows, keys, isFiltered, onSort }: ProductSheetProps) =>
  keys.length > 0 ? (
    <EditableRowsTable label="Products" rows={rows} keys={keys} columns={COLUMNS} onSort={onSort} />
  ) : (
    <HintText>
      {isFiltered
        ? 'No products match your filters.'
        : 'No products yet. Add your first product or import a CSV.'}
    </HintText>
  )
