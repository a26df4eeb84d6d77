import { useRef } from 'react'
import { useReloadOnResourceChange } from '../../../kit/context/index.ts'
import { usePoll, useRefreshOnWindowFocus } from '../../../kit/data/index.ts'
import type { CompanyProduct } from '../company.ts'
import type { EditableRows } from '../rows/createEditableRows.ts'
import { hasUnsavedProducts, type ProductList } from './products.ts'
import { loadPriceBookIfChanged } from './snapshot.ts'
import type { RunProductAction } from './useProductActionRunner.ts'

const REFRESH_INTERVAL_MS = 60_000
const TIMEOUT_MS = 30_000
/** Without a known revision, the products are loaded even if they haven't changed. */
const NO_REVISION = ''

interface ProductRefreshOptions {
  companyId: number
  rows: EditableRows<CompanyProduct>
  runAction: RunProductAction
  onLoaded: (list: ProductList) => void
  /** Called instead of refreshing if there are unsaved changes, which it would replace. */
  onUnsavedChanges: () => void
}

/**
 * Keeps the price book up to date by refreshing it regularly in the background. Returns a function
 * that refreshes it now and shows the user its progress and errors.
 */
export function useProductRefresh(options: ProductRefreshOptions): () => Promise<void> {
  const { companyId, rows, runAction, onLoaded, onUnsavedChanges } = options
  const lastRevision = useRef(NO_REVISION)

  const refreshNow = async () => {
    if (document.hidden) return
    if (hasUnsavedProducts(rows.getState())) onUnsavedChanges()
    else await runAction('refresh', (signal) => loadProducts(NO_REVISION, signal))
  }
  const refreshInBackground = async () => {
    if (document.hidden || hasUnsavedProducts(rows.getState())) return
    await runAction('background refresh', (signal) => loadProducts(lastRevision.current, signal))
  }

  async function loadProducts(knownRevision: string, signal: AbortSignal) {
    const changeCountBefore = rows.getServiceChangeCount()
    const snapshot = await runWithTimeout(TIMEOUT_MS, signal, (limitedSignal) =>
      loadPriceBookIfChanged(companyId, knownRevision, limitedSignal),
    )
    if (!snapshot || signal.aborted) return
    // Ignore the response if products were edited or saved during the request. The next refresh
    // includes them.
    const isOutdated = changeCountBefore !== rows.getServiceChangeCount()
    if (isOutdated || hasUnsavedProducts(rows.getState())) return
    onLoaded(snapshot)
    lastRevision.current = snapshot.revision
  }

  usePoll(refreshInBackground, { everyMs: REFRESH_INTERVAL_MS, firstRun: 'now' })
  useRefreshOnWindowFocus(refreshInBackground)
  // Reload the products when the assistant has changed them.
  useReloadOnResourceChange(['companies'], refreshNow, { reloadOnPageReturn: false })
  return refreshNow
}

async function runWithTimeout<Result>(
  timeoutMs: number,
  signal: AbortSignal,
  work: (signal: AbortSignal) => Promise<Result>,
): Promise<Result> {
  const controller = new AbortController()
  const abortWork = () => controller.abort()
  signal.addEventListener('abort', abortWork)
  const timer = setTimeout(abortWork, timeoutMs)
  try {
    return await work(controller.signal)
  } catch (failure) {
    if (controller.signal.aborted && !signal.aborted)
      throw new Error('Refresh took too long. Try Refresh products again.', { cause: failure })
    throw failure
  } finally {
    clearTimeout(timer)
    signal.removeEventListener('abort', abortWork)
  }
}
