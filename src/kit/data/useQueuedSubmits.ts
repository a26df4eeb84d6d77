import { useEffect, useRef } from 'react'
import { useStableCallback } from './useStableCallback.ts'

/** Whether a save has succeeded. Queued submits wait if the save is still running. */
type SaveResult = boolean | Promise<boolean>

/**
 * Queues clicks on "Save" during a save. Once that save has ended, `saveAgain` runs once for all of
 * them. The next save can't start earlier, because it is based on the record that the service
 * returns for the current one.
 */
export function useQueuedSubmits(isSaving: boolean, saveAgain: () => SaveResult) {
  /** Resolves the promises of the queued submits. */
  const waitingResolvers = useRef<((result: SaveResult) => void)[]>([])
  const resolveAll = (result: SaveResult) =>
    waitingResolvers.current.splice(0).forEach((resolve) => resolve(result))

  const runQueuedSubmits = useStableCallback(() => {
    if (waitingResolvers.current.length > 0) resolveAll(saveAgain())
  })
  useEffect(() => {
    if (isSaving) return undefined
    // Run the queued saves in a new event loop task. The next save is based on the record's version
    // in the list, which is only up to date after the list has re-rendered.
    const timer = setTimeout(runQueuedSubmits)
    return () => clearTimeout(timer)
  }, [isSaving, runQueuedSubmits])

  return {
    /** Returns whether the next save has succeeded. */
    waitForNextSave: () =>
      new Promise<boolean>((resolve) => {
        waitingResolvers.current.push(resolve)
      }),
    cancelAll: () => resolveAll(false),
  }
}
