import { Button, Select } from '../../../kit/ui/index.ts'
import { replaceUnderscoresWithSpaces, type CompanyProduct } from '../company.ts'
import type { EditableRows } from '../rows/createEditableRows.ts'
import { useRowListState } from '../rows/useEditableRows.ts'
import { PRODUCT_FIELDS } from './products.ts'

interface ProductSortProps {
  rows: EditableRows<CompanyProduct>
  onSort: () => void
}

const FIELDS = [...PRODUCT_FIELDS, 'source']

/** Menu that sorts the products on phones, where the list has no column headers. */
export function ProductSortControls({ rows, onSort }: ProductSortProps) {
  const sort = useRowListState(rows, (state) => state.sort)
  const changeSort = (by: string, dir: 'asc' | 'desc') => {
    rows.sort({ by, dir })
    onSort()
  }
  return (
    <>
      <Select
        aria-label="Sort by"
        value={sort?.by ?? ''}
        options={[
          { value: '', label: 'Original order', disabled: true },
          ...FIELDS.map((field) => ({ value: field, label: replaceUnderscoresWithSpaces(field) })),
        ]}
        onChange={(by) => changeSort(by, 'asc')}
      />
      {sort && (
        <Button onClick={() => changeSort(sort.by, sort.dir === 'asc' ? 'desc' : 'asc')}>
          {sort.dir === 'asc' ? '↑ Ascending' : '↓ Descending'}
        </Button>
      )}
    </>
  )
}
