import { createStore } from 'zustand/vanilla'
import type { FileRecord } from '../../../files/index.ts'
import type { CatalogReview, CatalogRow } from './catalog.ts'

export const NOT_CONFIRMED = { isUsd: false, areSellingPrices: false }

const createCatalogImportStore = (targetKind: string) =>
  createStore(() => ({
    isOpen: false,
    /** Files or a connected service. Null until the user selects one. */
    chosenSource: null as string | null,
    file: null as (Pick<FileRecord, 'id'> & { name: string }) | null,
    review: null as CatalogReview | null,
    selectedIds: [] as readonly CatalogRow['row_id'][],
    /** What the items are saved as: `product`, `service` or `as_detected`. */
    targetKind,
    confirmations: NOT_CONFIRMED,
    runningStep: null as 'extract' | 'resume' | 'import' | null,
    /**
     * Why reading the items has failed, as reported by the service, or why its progress couldn't be
     * loaded. Kept if the user leaves the tab.
     */
    importError: null as string | null,
  }))

type CatalogImportStore = ReturnType<typeof createCatalogImportStore>
export type CatalogImportStoreState = ReturnType<CatalogImportStore['getState']>

/**
 * Imports of products or services that haven't finished. Their items are being read, reviewed or
 * saved.
 */
const activeImports = new Map<string, CatalogImportStore>()

/**
 * Returns the import of products or services that is in progress, or a new one. An import takes
 * minutes, so the user can leave the tab and return to it.
 */
export function getOrCreateImportStore(companyId: number, kind: string): CatalogImportStore {
  const key = `${companyId} ${kind}`
  const existingImport = activeImports.get(key)
  if (existingImport) return existingImport
  const newImport = createCatalogImportStore(kind)
  newImport.subscribe(({ runningStep, review }) => {
    if (runningStep || review?.status === 'reading' || review?.status === 'ready')
      activeImports.set(key, newImport)
    else activeImports.delete(key)
  })
  return newImport
}
