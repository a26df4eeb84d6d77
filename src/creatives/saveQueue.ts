/** A function that saves something, and returns whether that worked. */
type SaveAction = () => Promise<boolean>

export type SaveQueue = ReturnType<typeof createSaveQueue>

/**
 * Queues clicks on "Save" while something else is running. Only the latest one is kept, and it is
 * saved as soon as possible. A failed save clears the queue, because the user has to read the error
 * first.
 */
export function createSaveQueue(isBusy: () => boolean) {
  let nextSave: SaveAction | null = null
  /** Resolves after the last queued save, or after the first one that fails. */
  let runningSaves: Promise<boolean> | null = null
  /**
   * Set while a queued save waits for other work to end. Call it to check again whether the save
   * can start.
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
    /** Returns whether everything was saved, including later clicks. */
    enqueue(save: SaveAction): Promise<boolean> {
      nextSave = save
      return (runningSaves ??= runQueuedSaves())
    },
    /** Call this whenever other work may have ended. */
    resume: () => retry?.(),
    /**
     * Returns the duration of an error toast for other work. If a save is waiting, the toast stays
     * until the user dismisses it, because otherwise the message "Saved" would soon replace it.
     */
    getErrorToastOptions: (): ['until-dismissed'] | [] => (retry ? ['until-dismissed'] : []),
    /** The pending saves, including those that wait for other work. Null if there are none. */
    getPendingSaves: () => runningSaves,
  }
}
