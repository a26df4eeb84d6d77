/** Tells whether it has worked. */
type Save = () => Promise<boolean>

export type SavePresses = ReturnType<typeof createSavePresses>

/**
 * "Save" counts whatever else is at work: one press is remembered, and saved once that has ended. After a
 * save that has failed, somebody has to read why: then the next press is theirs.
 */
export function createSavePresses(isBusy: () => boolean) {
  let next: Save | null = null
  /** Ends with the last that was pressed, or with one that has failed. */
  let running: Promise<boolean> | null = null
  /** There while a press waits for something else to end. */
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
    /** Whether all that was pressed is saved in the end. */
    press(save: Save): Promise<boolean> {
      next = save
      return (running ??= saveAll())
    },
    /** For whenever something else may have ended. */
    goOn: () => lookAgain?.(),
    /** How the reason shows why something else has failed: "Saved" would soon take its place. */
    reasonShown: (): ['until-dismissed'] | [] => (lookAgain ? ['until-dismissed'] : []),
    /** All that was pressed, while it is being saved or waits for that. */
    running: () => running,
  }
}
