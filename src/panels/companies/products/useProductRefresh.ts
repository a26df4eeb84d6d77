import { useEffect, useRef, useState } from 'react'
import { useReloadOnResourceChange } from '../../../kit/context/index.ts'
import { usePoll, useRefreshOnWindowFocus } from '../../../kit/data/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import type { CompanyProduct } from '../company.ts'
import { hasMatchingRow } from '../rows/rowState.ts'
import { isNewOrEdited } from '../rows/unsavedInput.ts'
import type { EditableRows } from '../rows/createEditableRows.ts'
import type { ProductList } from './products.ts'
import { loadPriceBookIfChanged } from './snapshot.ts'

const REFRESH_INTERVAL_MS = 60_000
const TIMEOUT_MS = 30_000

/** Messages that are shown while an action that the user has started is running. */
const LABELS = {
  refresh: 'Refreshing products…',
  find: 'Checking duplicates…',
  remove: 'Removing selected duplicates…',
  restore: 'Restoring products…',
}
type Work = keyof typeof LABELS

interface RefreshOptions {
  companyId: number
  rows: EditableRows<CompanyProduct>
  onSnapshot: (list: ProductList) => void
}

/**
 * Keeps the price book up to date: regularly in the background, and when the user asks. Only one
 * action runs at a time, and products aren't reloaded while there are unsaved changes.
 */
export function useProductRefresh({ companyId, rows, onSnapshot }: RefreshOptions) {
  const [runningAction, setRunningAction] = useState<Work | null>(null)
  const [error, setError] = useState<{ text: string; isManual: boolean } | null>(null)
  const [status, setStatus] = useState<string | null>(null)
  const running = useRef<{ controller: AbortController; isManual: boolean } | null>(null)
  const revision = useRef('')
  const hasUnsavedRows = () =>
    hasMatchingRow(rows.getState(), (row) => isNewOrEdited(row) || row.saving)

  /**
   * Runs an action that the user has started or, if `name` is null, an automatic refresh. Returns
   * whether it succeeded. The user's actions cancel a running automatic refresh.
   */
  async function runProductActionOrRefresh(
    name: Work | null,
    work: (signal: AbortSignal) => Promise<unknown>,
  ) {
    const isManual = name !== null
    const canStart = !running.current || (isManual && !running.current.isManual)
    if (!canStart) return false
    running.current?.controller.abort()
    const controller = new AbortController()
    const currentRun = { controller, isManual }
    running.current = currentRun
    setRunningAction(name)
    try {
      await work(controller.signal)
      // A successful refresh in the background doesn't clear the error of a user's action.
      setError((current) => (current?.isManual && !isManual ? current : null))
      return true
    } catch (failure) {
      if (!controller.signal.aborted) setError({ text: getErrorMessage(failure), isManual })
      return false
    } finally {
      if (running.current === currentRun) {
        running.current = null
        setRunningAction(null)
      }
    }
  }

  async function refreshProducts(isManual: boolean) {
    if (document.hidden) return
    if (hasUnsavedRows()) {
      if (isManual) setStatus('Save your edits before refreshing.')
      return
    }
    await runProductActionOrRefresh(isManual ? 'refresh' : null, async (signal) => {
      const changeCountBefore = rows.getServiceChangeCount()
      const knownRevision = isManual ? '' : revision.current
      const snapshot = await runRefreshWithTimeout(TIMEOUT_MS, signal, (limited) =>
        loadPriceBookIfChanged(companyId, knownRevision, limited),
      )
      if (!snapshot || signal.aborted) return
      // Ignore the response if products were edited or saved during the request. The next refresh
      // includes them.
      const isOutdated = changeCountBefore !== rows.getServiceChangeCount()
      if (isOutdated || hasUnsavedRows()) return
      onSnapshot(snapshot)
      revision.current = snapshot.revision
    })
  }

  usePoll(() => refreshProducts(false), { everyMs: REFRESH_INTERVAL_MS, firstRun: 'now' })
  useRefreshOnWindowFocus(() => refreshProducts(false))
  useEffect(() => () => running.current?.controller.abort(), [])
  // Reload the products when the assistant has changed them.
  useReloadOnResourceChange(['companies'], () => refreshProducts(true), {
    reloadOnPageReturn: false,
  })

  return {
    runningAction,
    label: runningAction && LABELS[runningAction],
    error: error?.text,
    status,
    setStatus,
    run: runProductActionOrRefresh,
    refresh: () => refreshProducts(true),
  }
}

async function runRefreshWithTimeout<Result>(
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
