/** The last click on one level of a panel, which opened the next level. */
export interface Press {
  subject: string | undefined
  top: number
  goBack: () => void
}

export type Levels = ReturnType<typeof createLevels>

/** Keeps track of a panel's levels up to the current one, whichever component renders them. */
export function createLevels(current: string) {
  const pressed = new Map<string, Press>()
  return {
    keep(press: Press) {
      pressed.set(current, press)
    },
    /** Returns the click that had opened the level below, if the user comes back from there. */
    enter(level: string): Press | undefined {
      if (level === current) return undefined
      current = level
      const names = [...pressed.keys()]
      const press = pressed.get(level)
      // The first level has no name, and there is nothing above it, even if the panel was opened at
      // a lower level.
      if (press || !level)
        for (const below of names.slice(names.indexOf(level) + 1)) pressed.delete(below)
      return press
    },
  }
}
