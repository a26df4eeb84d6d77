/** Returns whether the save worked. */
type Save = () => Promise<boolean>

export type SavePresses = ReturnType<typeof createSavePresses>

/**
 * Queues clicks on "Save" while something else is running. Only the latest one is kept, and it is
 * saved as soon as possible. A failed save clears the queue, because the user has to read the error
 * first.
 */
export function createSavePresses(isBusy: () => boolean) {
  let next: Save | null = null
  /** Resolves after the last queued save, or after the first one that fails. */
  let running: Promise<boolean> | null = null
  /** Set while a save waits for other work. Makes it check again whether it can start. */
  let lookAgain: (() => void) | null = null

  async function saveAll(): Promise<boolean> {
    let hasWorked = true
    try {
      while (next && hasWorked) {
        while (isBusy()) await new Promise<void>((resolve) => (lookAgain = resolve))
        lookAgain = null
        const save = next
        next = null
        hasWorked = await save()
      }
    } finally {
      next = running = null
    }
    return hasWorked
  }

  return {
    /** Returns whether everything was saved, including later clicks. */
    press(save: Save): Promise<boolean> {
      next = save
      return (running ??= saveAll())
    },
    /** Call this whenever other work may have ended. */
    goOn: () => lookAgain?.(),
    /**
     * Duration of the toast for the error of other work. If a save is waiting, the toast stays
     * until it is dismissed, because "Saved" would soon replace it.
     */
    reasonShown: (): ['until-dismissed'] | [] => (lookAgain ? ['until-dismissed'] : []),
    /** The pending saves, including those that wait for other work. Null if there are none. */
    running: () => running,
  }
}
