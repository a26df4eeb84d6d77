/** What was pressed last on one level of a panel, and so led on from there. */
export interface Press {
  subject: string | undefined
  top: number
  goBack: () => void
}

export type Levels = ReturnType<typeof createLevels>

/** A panel's levels down to the one on screen, whichever of its views draws them. */
export function createLevels(current: string) {
  const pressed = new Map<string, Press>()
  return {
    keep(press: Press) {
      pressed.set(current, press)
    },
    /** Gives what had led on from there to whoever comes back from below. */
    enter(level: string): Press | undefined {
      if (level === current) return undefined
      current = level
      const names = [...pressed.keys()]
      const press = pressed.get(level)
      // The first level has no name, and nothing above it, even if the panel has opened further down.
      if (press || !level)
        for (const below of names.slice(names.indexOf(level) + 1)) pressed.delete(below)
      return press
    },
  }
}
