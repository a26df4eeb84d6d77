import { useState } from 'react'
import { useStore } from '../../../kit/data/index.ts'
import { useAnnounceResultCount } from '../../../kit/ui/index.ts'
import type { CompanyProduct } from '../company.ts'
import type { EditableRows } from '../rows/createEditableRows.ts'
import { PRODUCT_PAGE_SIZE } from './products.ts'
import { filterProductKeys, NO_FILTERS, type ProductFilters } from './productFilters.ts'

export type ProductListState = ReturnType<typeof useProductList>

/** Filters the products and divides them into pages. */
export function useProductList(rows: EditableRows<CompanyProduct>) {
  const [filters, setFilters] = useState(NO_FILTERS)
  const [requestedPage, setRequestedPage] = useState(1)
  const matchingKeys = useStore(rows, (state) => filterProductKeys(state, filters))
  useAnnounceResultCount(matchingKeys.length, filters.search)

  const pages = Math.max(1, Math.ceil(matchingKeys.length / PRODUCT_PAGE_SIZE))
  const page = Math.min(requestedPage, pages)
  const pageStartIndex = (page - 1) * PRODUCT_PAGE_SIZE
  const pageEndIndex = Math.min(pageStartIndex + PRODUCT_PAGE_SIZE, matchingKeys.length)
  // Show products that couldn't be saved or deleted on every page, so that the user sees their
  // errors.
  const pageKeys = useStore(rows, (state) =>
    matchingKeys.filter((key, index) => {
      const isOnPage = index >= pageStartIndex && index < pageEndIndex
      return isOnPage || state.rows.get(key)?.error
    }),
  )
  return {
    filters,
    isFiltered: Object.values(filters).some(Boolean),
    changeFilters(changes: Partial<ProductFilters>) {
      setFilters({ ...filters, ...changes })
      setRequestedPage(1)
    },
    matchCount: matchingKeys.length,
    pageKeys,
    page,
    pages,
    pageStartIndex,
    pageEndIndex,
    setPage: setRequestedPage,
  }
}
