/** A function that saves something, and returns whether that worked. */
type SaveAction = () => Promise<boolean>

export type SaveQueue = ReturnType<typeof createSaveQueue>

/**
 * Queues clicks on "Save" while another action is running. Only the latest click is kept, and its
 * save starts as soon as possible. A failed save clears the queue, because the user has to read the
 * error first.
 */
export function createSaveQueue(isBusy: () => boolean) {
  let nextSave: SaveAction | null = null
  /** Resolves after the last queued save, or after the first one that fails. */
  let runningSaves: Promise<boolean> | null = null
  /**
   * Set while a queued save waits for another action to end. Call it to check again whether the
   * save can start.
   */
  let retry: (() => void) | null = null

  async function runQueuedSaves(): Promise<boolean> {
    let hasWorked = true
    try {
      while (nextSave && hasWorked) {
        while (isBusy()) await new Promise<void>((resolve) => (retry = resolve))
        retry = null
        const save = nextSave
        nextSave = null
        hasWorked = await save()
      }
    } finally {
      nextSave = runningSaves = null
    }
    return hasWorked
  }

  return {
    /**
     * Adds a save to the queue. Resolves when the queue is empty, to whether all saves succeeded,
     * including those of later clicks on "Save".
     */
    enqueue(save: SaveAction): Promise<boolean> {
      nextSave = save
      return (runningSaves ??= runQueuedSaves())
    },
    /**
     * If a queued save is waiting for another action to end, checks again whether it can start.
     * Call this whenever another action may have ended.
     */
    resume: () => retry?.(),
    /**
     * Returns the duration for the error toast of another action. If a save is waiting, the toast
     * stays until the user dismisses it, because otherwise the message "Saved" would soon replace
     * it.
     */
    getErrorToastOptions: (): ['until-dismissed'] | [] => (retry ? ['until-dismissed'] : []),
    /**
     * Returns a promise for the pending saves, including those that wait for another action to end.
     * Null if there are none.
     */
    getPendingSaves: () => runningSaves,
    hasPendingSaves: () => runningSaves !== null,
  }
}
