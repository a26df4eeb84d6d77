/** Tells whether it has worked. */
type Save = () => Promise<boolean>

export type SavePresses = ReturnType<typeof createSavePresses>

/**
 * "Save" counts whatever else is at work: one press is remembered, and saved once that has ended. After a
 * save that has failed, somebody has to read why: then the next press is theirs.
 */
export function createSavePresses(isBusy: () => boolean) {
  let next: Save | null = null
  let running: Promise<boolean> | null = null

  async function saveAll(): Promise<boolean> {
    while (next && !isBusy()) {
      const save = next
      next = null
      if (await save()) continue
      next = null
      return false
    }
    return true
  }

  function goOn() {
    if (!next || running || isBusy()) return
    running = saveAll().finally(() => {
      running = null
    })
  }

  return {
    /** Whether all that was pressed is saved now. */
    press(save: Save): Promise<boolean> {
      next = save
      goOn()
      return running ?? Promise.resolve(false)
    },
    /** For whenever something else may have ended. */
    goOn,
    /** How the reason shows why something else has failed: "Saved" would soon take its place. */
    reasonShown: (): ['kept'] | [] => (next && !running ? ['kept'] : []),
    /** All that was pressed, while it is being saved. */
    running: () => running,
  }
}
