/*
 * Puts the search, filters, sorting and paging around the product list and picks the layout: cards
 * on phones, a sheet elsewhere. The list state determines the keys of the current page, and both
 * layouts render these keys from the same row store. Filter inputs write to the list state, while
 * sorting changes the row store itself.
 */
import { useState } from 'react'
import { bindFields, useStore } from '../../../kit/data/index.ts'
import {
  Button,
  Pagination,
  SearchField,
  Section,
  Select,
  Toolbar,
  useIsPhone,
} from '../../../kit/ui/index.ts'
import { formatCount, formatCountWithNoun } from '../../../lib/text.ts'
import type { CompanyProduct, ProductStats } from '../company.ts'
import type { EditableRows } from '../rows/createEditableRows.ts'
import { ProductCards } from './ProductCards.tsx'
import { PRODUCT_STATUSES } from './products.ts'
import { buildCachedCategoriesSelector, NO_FILTERS } from './productFilters.ts'
import { ProductSheet } from './ProductSheet.tsx'
import { ProductSortControls } from './ProductSortControls.tsx'
import type { ProductListState } from './useProductList.ts'

interface ProductListSectionProps {
  rows: EditableRows<CompanyProduct>
  list: ProductListState
  stats: ProductStats
  onAdd: () => void
}

/** The company's products, with a search, filters and pages. */
export function ProductListSection({ rows, list, stats, onAdd }: ProductListSectionProps) {
  const { filters, isFiltered, changeFilters, matchCount, pageKeys } = list
  const { page, pages, pageStartIndex, pageEndIndex, setPage } = list
  const isPhone = useIsPhone()
  // Passed as a function, so React calls it once per mounted section. Building the selector in
  // each render would throw its cache away every time.
  const [selectCategories] = useState(buildCachedCategoriesSelector)
  const categories = useStore(rows, selectCategories)
  // Connects an input to one filter by name, so the search and both selects change the same
  // `filters` object.
  const filterField = bindFields(filters, changeFilters)
  // Used above and below the sheet, but only below the cards on phones; the label tells the two
  // apart. With a start index of 25, an end index of 50 and 60 matches on page 2 of 3, the summary
  // reads "26–50 of 60 products · Page 2 of 3".
  const renderPagination = (label: string) => (
    <Pagination
      label={label}
      page={page}
      pages={pages}
      buttonTexts={['Previous', 'Next']}
      summary={`${pageStartIndex + 1}–${pageEndIndex} of ${formatCountWithNoun(matchCount, 'product')} · Page ${page} of ${pages}`}
      onChange={setPage}
    />
  )
  // The title counts the products that match the filters, whereas the hint takes its totals from
  // `stats`. In the filters, an empty value stands for all categories or statuses.
  return (
    <Section
      title={`Products (${matchCount})`}
      hint={`Total ${formatCount(stats.total)} · Active ${formatCount(stats.active)} · CSV Imported ${formatCount(stats.csv_imported)}`}
      collapsible="never"
    >
      <Toolbar>
        <SearchField label="Search products" {...filterField('search')} />
        <Section
          title="Filter & sort products"
          isCollapsedOnPhone
          hidesTitleFromAssistant
          className="qv-section-quiet qv-company-filters"
        >
          {isPhone && <ProductSortControls rows={rows} onSort={() => setPage(1)} />}
          <Select
            aria-label="Category"
            {...filterField('category')}
            assistantFieldName="catFilter"
            options={[{ value: '', label: 'All Categories' }, ...categories]}
          />
          <Select
            aria-label="Status"
            {...filterField('status')}
            assistantFieldName="statusFilter"
            options={[{ value: '', label: 'All Statuses' }, ...PRODUCT_STATUSES]}
          />
          {isFiltered && (
            <Button tone="quiet" onClick={() => changeFilters(NO_FILTERS)}>
              Clear
            </Button>
          )}
        </Section>
        <Button
          tone="primary"
          icon="add"
          aria-label="Add Product"
          title="Add Product"
          data-qv-company-add=""
          onClick={onAdd}
        >
          Add
        </Button>
      </Toolbar>
      {!isPhone && renderPagination('Products')}
      {isPhone ? (
        <ProductCards rows={rows} pageKeys={pageKeys} />
      ) : (
        <ProductSheet
          rows={rows}
          keys={pageKeys}
          isFiltered={isFiltered}
          onSort={(sort) => {
            // Sorting can move other products to the current page, so the list returns to the
            // first one. On phones `ProductSortControls` receives the rows itself, and its
            // callback only resets the page.
            rows.sort(sort)
            setPage(1)
          }}
        />
      )}
      {renderPagination('More products')}
    </Section>
  )
}
