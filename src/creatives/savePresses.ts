/** Tells whether it has worked. */
type Save = () => Promise<boolean>

export type SavePresses = ReturnType<typeof createSavePresses>

/**
 * "Save" counts whatever else is at work: one press is remembered, and saved once that has ended. After a
 * save that has failed, somebody has to read why: then the next press is theirs.
 */
export function createSavePresses(isBusy: () => boolean) {
  let next: Save | null = null
  let isSaving = false
  /** Ends with the last that was pressed, or with one that has failed. */
  let pressed: Promise<boolean> | null = null
  let end = (_hasWorked: boolean) => {}

  async function saveAll() {
    isSaving = true
    let hasWorked = false
    try {
      while (next && !isBusy()) {
        const save = next
        next = null
        hasWorked = await save()
        if (!hasWorked) next = null
      }
    } finally {
      isSaving = false
      if (!next) {
        pressed = null
        end(hasWorked)
      }
    }
  }

  function goOn() {
    if (next && !isSaving && !isBusy()) void saveAll()
  }

  return {
    /** Whether all that was pressed is saved in the end. */
    press(save: Save): Promise<boolean> {
      next = save
      const all = (pressed ??= new Promise((resolve) => {
        end = resolve
      }))
      goOn()
      return all
    },
    /** For whenever something else may have ended. */
    goOn,
    /** How the reason shows why something else has failed: "Saved" would soon take its place. */
    reasonShown: (): ['kept'] | [] => (next && !isSaving ? ['kept'] : []),
    /** All that was pressed, while it is being saved or waits for that. */
    running: () => pressed,
  }
}
