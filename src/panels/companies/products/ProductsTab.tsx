import { bindFields, useStore } from '../../../kit/data/index.ts'
import { useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import {
  Button,
  Pagination,
  SearchField,
  SecondarySections,
  Section,
  Select,
  ServiceDownload,
  Toolbar,
  useIsPhone,
  useAnnounceResultCount,
} from '../../../kit/ui/index.ts'
import { formatCount, formatCountWithNoun } from '../../../lib/text.ts'
import { GuidedSetup, type GuidedSetupSuggestion } from '../../../settings/index.ts'
import { readProduct } from '../company.ts'
import type { TabProps } from '../editor/tabs.ts'
import { CatalogImport } from '../import/CatalogImport.tsx'
import { getOrCreateImportStore } from '../import/useCatalogImport.ts'
import { throwIfDuplicate } from '../rows/throwIfDuplicate.ts'
import { focusRowField } from '../rows/EditableRowsTable.tsx'
import { useEditableRows } from '../rows/useEditableRows.ts'
import { ProductCsvImportDialog } from './ProductCsvImportDialog.tsx'
import { ProductCards } from './ProductCards.tsx'
import { ProductRefreshTools } from './ProductRefreshTools.tsx'
import {
  buildCachedCategoriesSelector,
  filterProductKeys,
  NO_FILTERS,
  PRODUCT_PAGE_SIZE,
  PRODUCT_STATUSES,
  getProductRowsOptions,
  type ProductFilters,
  type ProductList,
} from './products.ts'
import { ProductSheet } from './ProductSheet.tsx'
import { ProductSortControls } from './ProductSortControls.tsx'
import { QuotingPermissions } from './QuotingPermissions.tsx'

/**
 * The company's price book: its products, and how precisely the assistant may quote their prices.
 */
export default function ProductsTab({ detail, onSaved, changeOptimistically }: TabProps) {
  const { company, products: initialProducts, product_stats } = detail
  const rows = useEditableRows(() => getProductRowsOptions(company.id, onSaved), initialProducts)
  // Show the latest statistics. They come with the company, and with each refresh of the products.
  const [stats, setStats] = useState(product_stats)
  const [lastCompanyStats, setLastCompanyStats] = useState(product_stats)
  if (product_stats !== lastCompanyStats) {
    setLastCompanyStats(product_stats)
    setStats(product_stats)
  }
  const [filters, setFilters] = useState(NO_FILTERS)
  const [requestedPage, setRequestedPage] = useState(1)
  const [isImporting, setImporting] = useState(false)
  const isPhone = useIsPhone()

  const matchingKeys = useStore(rows, (state) => filterProductKeys(state, filters))
  const [selectCategories] = useState(buildCachedCategoriesSelector)
  const categories = useStore(rows, selectCategories)
  const pages = Math.max(1, Math.ceil(matchingKeys.length / PRODUCT_PAGE_SIZE))
  const page = Math.min(requestedPage, pages)
  const pageStartIndex = (page - 1) * PRODUCT_PAGE_SIZE
  const pageEndIndex = Math.min(pageStartIndex + PRODUCT_PAGE_SIZE, matchingKeys.length)
  // Show products that couldn't be saved or deleted on every page, so that the user sees their
  // errors.
  const visibleKeys = useStore(rows, (state) =>
    matchingKeys.filter((key, index) => {
      const isOnPage = index >= pageStartIndex && index < pageEndIndex
      return isOnPage || state.rows.get(key)?.error
    }),
  )
  const isFiltered = Object.values(filters).some(Boolean)
  useAnnounceResultCount(matchingKeys.length, filters.search)

  usePanelAdapter({
    view: isImporting ? 'company:products:import' : 'company:products',
    filters: { ...filters },
  })

  const changeFilters = (change: Partial<ProductFilters>) => {
    setFilters({ ...filters, ...change })
    setRequestedPage(1)
  }
  const showProducts = ({ products, stats: latest }: ProductList) => {
    rows.load(products)
    setStats(latest)
  }
  const defaults = {
    quoting_permission: company.default_quoting_permission || 'reference_only',
  }
  const addProductRow = () => {
    changeFilters(NO_FILTERS)
    focusRowField(rows.add({}, 'first', defaults), 'name')
  }
  function applyProductSuggestion({ values }: GuidedSetupSuggestion) {
    throwIfDuplicate(
      rows,
      'name',
      values['name'],
      'A product with this name is already listed. Edit it instead, or rename this suggestion.',
    )
    const fixedValues = { id: 0, ...defaults, status: 'active', source: 'manual' }
    // `readProduct` rejects records without an id, so use a temporary one.
    rows.add({ ...readProduct({ ...values, id: 1 }), ...fixedValues }, 'first', defaults)
    changeFilters(NO_FILTERS)
  }

  const renderPager = (label: string) => (
    <Pagination
      label={label}
      page={page}
      pages={pages}
      buttonTexts={['Previous', 'Next']}
      summary={`${pageStartIndex + 1}–${pageEndIndex} of ${formatCountWithNoun(matchingKeys.length, 'product')} · Page ${page} of ${pages}`}
      onChange={setRequestedPage}
    />
  )
  const field = bindFields(filters, changeFilters)
  const [wasImportOpen] = useState(
    () => getOrCreateImportStore(company.id, 'product').getState().isOpen,
  )
  return (
    <>
      <Section
        title="Import or build a product list"
        isCollapsedOnPhone
        hidesTitleFromAssistant
        initiallyOpen={wasImportOpen}
      >
        <div className="qv-company-tools">
          <ProductRefreshTools
            companyId={company.id}
            rows={rows}
            isCsvDialogOpen={isImporting}
            onSnapshot={showProducts}
          />
          <CatalogImport
            companyId={company.id}
            kind="product"
            onImported={({ products }) => {
              rows.append(products)
              onSaved()
            }}
          />
          <Button
            tone="quiet"
            size="small"
            icon="upload"
            title="Import products from a CSV (QuickBooks, Square, ServiceTitan, etc.)"
            onClick={() => setImporting(true)}
          >
            Import CSV
          </Button>
          <ServiceDownload tone="quiet" size="small" href="/api/companies/products/import-template">
            CSV Template
          </ServiceDownload>
        </div>
        <SecondarySections>
          <GuidedSetup
            target="products"
            compact={Boolean(stats.total)}
            companyId={company.id}
            context={company}
            onUse={applyProductSuggestion}
          />
          <QuotingPermissions company={company} changeOptimistically={changeOptimistically} />
        </SecondarySections>
      </Section>
      <Section
        title={`Products (${matchingKeys.length})`}
        hint={`Total ${formatCount(stats.total)} · Active ${formatCount(stats.active)} · CSV Imported ${formatCount(stats.csv_imported)}`}
        collapsible="never"
      >
        <Toolbar>
          <SearchField label="Search products" {...field('search')} />
          <Section
            title="Filter & sort products"
            isCollapsedOnPhone
            hidesTitleFromAssistant
            className="qv-section-quiet qv-company-filters"
          >
            {isPhone && <ProductSortControls rows={rows} onSort={() => setRequestedPage(1)} />}
            <Select
              aria-label="Category"
              {...field('category')}
              assistantFieldName="catFilter"
              options={[{ value: '', label: 'All Categories' }, ...categories]}
            />
            <Select
              aria-label="Status"
              {...field('status')}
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
            onClick={addProductRow}
          >
            Add
          </Button>
        </Toolbar>
        {!isPhone && renderPager('Products')}
        {isPhone ? (
          <ProductCards rows={rows} keys={visibleKeys} />
        ) : (
          <ProductSheet
            rows={rows}
            keys={visibleKeys}
            isFiltered={isFiltered}
            onSort={(sort) => {
              rows.sort(sort)
              setRequestedPage(1)
            }}
          />
        )}
        {renderPager('More products')}
      </Section>
      {isImporting && (
        <ProductCsvImportDialog
          companyId={company.id}
          onImported={(list) => {
            if (list.products) rows.load(list.products)
            if (list.stats) setStats(list.stats)
            onSaved()
          }}
          onClose={() => setImporting(false)}
        />
      )}
    </>
  )
}
