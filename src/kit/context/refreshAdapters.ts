import type { Adapter } from './adapters.ts'

/**
 * Reloads the data of these adapters. Each of them calls `canRender` once its data has loaded, and
 * only displays the data if the result is true.
 *
 * Returns the adapters for which this has failed, and whether any of the new data was dropped
 * instead of being displayed.
 */
export async function refreshAdapters(adapters: readonly Adapter[], canRender: () => boolean) {
  let wasDropped = false
  const canRenderOrDrop = () => {
    if (canRender()) return true
    wasDropped = true
    return false
  }
  const outcomes = await Promise.allSettled(
    adapters.map((adapter) => refreshWithTimeout(adapter, canRenderOrDrop)),
  )
  // Adapters can also drop a response themselves, for example because they have already displayed
  // newer data. `refresh` then resolves with false.
  if (outcomes.some((outcome) => outcome.status === 'fulfilled' && outcome.value === false))
    wasDropped = true
  return {
    failed: adapters.filter((_, index) => outcomes[index]?.status === 'rejected'),
    wasDropped,
  }
}

/**
 * Time after which a refresh counts as failed. Otherwise, a request that hangs would block all
 * later refreshes of the panel.
 */
const MAX_REFRESH_MS = 30_000

/** Rejects after the time limit. Data that loads later isn't displayed. */
async function refreshWithTimeout({ refresh }: Adapter, canRender: () => boolean) {
  let hasTimedOut = false
  let timer: ReturnType<typeof setTimeout> | undefined
  const timeout = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      hasTimedOut = true
      reject(new Error('timeout'))
    }, MAX_REFRESH_MS)
  })
  const startRefresh = async () => refresh?.(() => !hasTimedOut && canRender())
  return Promise.race([startRefresh(), timeout]).finally(() => clearTimeout(timer))
}
