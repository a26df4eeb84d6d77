import type { Adapter } from './adapters.ts'

/**
 * Reloads the data of these adapters. Each of them displays its data once it has loaded, unless
 * `canPanelRender` returns false then.
 *
 * Returns the adapters for which this has failed, and whether any of the new data was dropped
 * instead of being displayed.
 */
export async function refreshAdapters(adapters: readonly Adapter[], canPanelRender: () => boolean) {
  let wasDroppedByPanel = false
  const canRenderOrDrop = () => {
    if (canPanelRender()) return true
    wasDroppedByPanel = true
    return false
  }
  const outcomes = await Promise.allSettled(
    adapters.map((adapter) => refreshWithTimeout(adapter, canRenderOrDrop)),
  )
  // Adapters can also drop a response themselves, for example because they have already displayed
  // newer data. `refresh` then resolves with false.
  const wasDroppedByAdapter = outcomes.some(
    (outcome) => outcome.status === 'fulfilled' && outcome.value === false,
  )
  return {
    failed: adapters.filter((_, index) => outcomes[index]?.status === 'rejected'),
    wasDropped: wasDroppedByPanel || wasDroppedByAdapter,
  }
}

/**
 * Time after which a refresh counts as failed. Otherwise, a request that hangs would block all
 * later refreshes of the panel.
 */
const MAX_REFRESH_MS = 30_000

/** Rejects after the time limit. Data that loads later isn't displayed. */
async function refreshWithTimeout({ refresh }: Adapter, canRenderOrDrop: () => boolean) {
  let hasTimedOut = false
  let timer: ReturnType<typeof setTimeout> | undefined
  const timeout = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      hasTimedOut = true
      reject(new Error('timeout'))
    }, MAX_REFRESH_MS)
  })
  const isStillValid = () => !hasTimedOut && canRenderOrDrop()
  // `async` also turns an error that `refresh` throws synchronously into a rejection.
  const startRefresh = async () => refresh?.(isStillValid)
  return Promise.race([startRefresh(), timeout]).finally(() => clearTimeout(timer))
}
