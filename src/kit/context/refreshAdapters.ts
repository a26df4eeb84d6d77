import type { Adapter } from './adapters.ts'

interface RenderOptions {
  /** Whether new data may still be displayed. */
  canRender: () => boolean
  /** Called right before new data renders. */
  beforeRender: () => void
}

/**
 * Reloads the data of these adapters. Returns the adapters for which this has failed, and whether
 * any of the new data was dropped instead of being displayed.
 */
export async function refreshAdapters(
  adapters: readonly Adapter[],
  { canRender, beforeRender }: RenderOptions,
) {
  let wasRenderPrevented = false
  const prepareRender = () => {
    if (!canRender()) {
      wasRenderPrevented = true
      return false
    }
    beforeRender()
    return true
  }
  const outcomes = await Promise.allSettled(
    adapters.map((adapter) => refreshWithTimeout(adapter, prepareRender)),
  )
  // Adapters can also drop a response themselves, for example because they have already displayed
  // newer data. `refresh` then resolves with false.
  const hasAdapterDroppedResponse = outcomes.some(
    (outcome) => outcome.status === 'fulfilled' && outcome.value === false,
  )
  return {
    failed: adapters.filter((_, index) => outcomes[index]?.status === 'rejected'),
    wasDropped: wasRenderPrevented || hasAdapterDroppedResponse,
  }
}

/**
 * Time after which a refresh counts as failed. Otherwise, a request that hangs would block all
 * later refreshes of the panel.
 */
const MAX_REFRESH_MS = 30_000

/**
 * Reloads the data of one adapter. The adapter calls `prepareRender` once the data has loaded, and
 * only displays the data if the result is true.
 */
async function refreshWithTimeout({ refresh }: Adapter, prepareRender: () => boolean) {
  let hasTimedOut = false
  let timer: ReturnType<typeof setTimeout> | undefined
  const timeout = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      hasTimedOut = true
      reject(new Error('This took too long.'))
    }, MAX_REFRESH_MS)
  })
  const startRefresh = async () => refresh?.(() => !hasTimedOut && prepareRender())
  return Promise.race([startRefresh(), timeout]).finally(() => clearTimeout(timer))
}
