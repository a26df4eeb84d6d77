import { useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { Button, SecondarySections, Section, ServiceDownload } from '../../../kit/ui/index.ts'
import { GuidedSetup, type GuidedSetupSuggestion } from '../../../settings/index.ts'
import type { CompanyProduct, ProductStats } from '../company.ts'
import type { TabProps } from '../editor/tabs.ts'
import { CatalogImport } from '../import/CatalogImport.tsx'
import { getOrCreateImportStore } from '../import/catalogImportStore.ts'
import { throwIfDuplicate } from '../rows/throwIfDuplicate.ts'
import { focusRowField } from '../rows/EditableRowsTable.tsx'
import { useEditableRowsWithoutReload } from '../rows/useEditableRows.ts'
import { ProductCsvImportDialog } from './ProductCsvImportDialog.tsx'
import { ProductListSection } from './ProductListSection.tsx'
import { ProductRefreshTools } from './ProductRefreshTools.tsx'
import { getProductRowsOptions, readSuggestedProduct } from './products.ts'
import { NO_FILTERS } from './productFilters.ts'
import { QuotingPermissions } from './QuotingPermissions.tsx'
import { useProductList } from './useProductList.ts'

const DUPLICATE_MESSAGE =
  'A product with this name is already listed. Edit it instead, or rename this suggestion.'

/**
 * The company's price book: its products, and how precisely the assistant may quote their prices.
 */
export default function ProductsTab({ detail, onSaved, changeOptimistically }: TabProps) {
  const { company, products: initialProducts, product_stats } = detail
  // The rows aren't replaced when the company reloads, because `ProductRefreshTools` updates them.
  const rows = useEditableRowsWithoutReload(
    () => getProductRowsOptions(company.id, onSaved),
    initialProducts,
  )
  const [stats, setStats] = useLatestStats(product_stats)
  const list = useProductList(rows)
  const [isCsvDialogOpen, setCsvDialogOpen] = useState(false)
  // The user can leave the tab during an import from a catalog. Show it again when they return.
  const [isCatalogImportOpen] = useState(
    () => getOrCreateImportStore(company.id, 'product').getState().isOpen,
  )
  usePanelAdapter({
    view: isCsvDialogOpen ? 'company:products:import' : 'company:products',
    filters: { ...list.filters },
  })

  /** Adds a new product at the top, with the quoting permission that the company has chosen. */
  const addProduct = (input: Partial<CompanyProduct> = {}) => {
    const initialValues = {
      quoting_permission: company.default_quoting_permission || 'reference_only',
    }
    return rows.add(input, 'first', initialValues)
  }
  const addBlankProduct = () => {
    list.changeFilters(NO_FILTERS)
    focusRowField(addProduct(), 'name')
  }
  const applyProductSuggestion = ({ values }: GuidedSetupSuggestion) => {
    // `GuidedSetup` displays this error.
    throwIfDuplicate(rows, 'name', values['name'], DUPLICATE_MESSAGE)
    addProduct(readSuggestedProduct(values))
    list.changeFilters(NO_FILTERS)
  }

  return (
    <>
      <Section
        title="Import or build a product list"
        isCollapsedOnPhone
        hidesTitleFromAssistant
        initiallyOpen={isCatalogImportOpen}
      >
        <div className="qv-company-tools">
          <ProductRefreshTools
            companyId={company.id}
            rows={rows}
            isCsvDialogOpen={isCsvDialogOpen}
            onSnapshot={(latest) => {
              rows.load(latest.products)
              setStats(latest.stats)
            }}
          />
          <CatalogImport
            companyId={company.id}
            kind="product"
            onImported={(imported) => {
              rows.append(imported.products)
              onSaved()
            }}
          />
          <Button
            tone="quiet"
            size="small"
            icon="upload"
            title="Import products from a CSV (QuickBooks, Square, ServiceTitan, etc.)"
            onClick={() => setCsvDialogOpen(true)}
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
      <ProductListSection rows={rows} list={list} stats={stats} onAdd={addBlankProduct} />
      {isCsvDialogOpen && (
        <ProductCsvImportDialog
          companyId={company.id}
          onImported={(imported) => {
            if (imported.products) rows.load(imported.products)
            if (imported.stats) setStats(imported.stats)
            onSaved()
          }}
          onClose={() => setCsvDialogOpen(false)}
        />
      )}
    </>
  )
}

/**
 * Returns the latest statistics, and a setter for those from a refresh or import. When the company
 * is reloaded, its statistics replace them.
 */
function useLatestStats(companyStats: ProductStats) {
  const [stats, setStats] = useState(companyStats)
  const [lastCompanyStats, setLastCompanyStats] = useState(companyStats)
  if (companyStats !== lastCompanyStats) {
    setLastCompanyStats(companyStats)
    setStats(companyStats)
  }
  return [stats, setStats] as const
}
