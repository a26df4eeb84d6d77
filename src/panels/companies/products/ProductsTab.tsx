import { useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { Button, SecondarySections, Section, ServiceDownload } from '../../../kit/ui/index.ts'
import { GuidedSetup, type GuidedSetupSuggestion } from '../../../settings/index.ts'
import { readProduct, type ProductStats } from '../company.ts'
import type { TabProps } from '../editor/tabs.ts'
import { CatalogImport } from '../import/CatalogImport.tsx'
import { getOrCreateImportStore } from '../import/useCatalogImport.ts'
import { throwIfDuplicate } from '../rows/throwIfDuplicate.ts'
import { focusRowField } from '../rows/EditableRowsTable.tsx'
import { useEditableRows } from '../rows/useEditableRows.ts'
import { ProductCsvImportDialog } from './ProductCsvImportDialog.tsx'
import { ProductListSection } from './ProductListSection.tsx'
import { ProductRefreshTools } from './ProductRefreshTools.tsx'
import { getProductRowsOptions, NO_FILTERS } from './products.ts'
import { QuotingPermissions } from './QuotingPermissions.tsx'
import { useProductList } from './useProductList.ts'

const DUPLICATE_MESSAGE =
  'A product with this name is already listed. Edit it instead, or rename this suggestion.'

/**
 * The company's price book: its products, and how precisely the assistant may quote their prices.
 */
export default function ProductsTab({ detail, onSaved, changeOptimistically }: TabProps) {
  const { company, products: initialProducts, product_stats } = detail
  const rows = useEditableRows(() => getProductRowsOptions(company.id, onSaved), initialProducts)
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

  const defaultValues = {
    quoting_permission: company.default_quoting_permission || 'reference_only',
  }
  const addProduct = () => {
    list.changeFilters(NO_FILTERS)
    focusRowField(rows.add({}, 'first', defaultValues), 'name')
  }
  const applyProductSuggestion = ({ values }: GuidedSetupSuggestion) => {
    throwIfDuplicate(rows, 'name', values['name'], DUPLICATE_MESSAGE)
    // `readProduct` rejects records without an id, so use a temporary one.
    const suggestedProduct = readProduct({ ...values, id: 1 })
    const newProduct = {
      ...suggestedProduct,
      ...defaultValues,
      id: 0,
      status: 'active',
      source: 'manual',
    }
    rows.add(newProduct, 'first', defaultValues)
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
      <ProductListSection rows={rows} list={list} stats={stats} onAdd={addProduct} />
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
