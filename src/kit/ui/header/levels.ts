/** The last click on one level of a panel, which opened the next level. */
export interface LevelClick {
  viewKey: string | undefined
  top: number
  restoreFocus: () => void
}

export type Levels = ReturnType<typeof createLevels>

/** Keeps track of a panel's levels up to the current one, whichever component renders them. */
export function createLevels(current: string) {
  const clicksByLevel = new Map<string, LevelClick>()
  return {
    recordClick(click: LevelClick) {
      clicksByLevel.set(current, click)
    },
    /** Returns the click that had opened the level below, if the user comes back from there. */
    enter(level: string): LevelClick | undefined {
      if (level === current) return undefined
      current = level
      const names = [...clicksByLevel.keys()]
      const click = clicksByLevel.get(level)
      // The first level has no name, and there is nothing above it, even if the panel was opened at
      // a lower level.
      if (click || !level)
        for (const deeperLevel of names.slice(names.indexOf(level) + 1))
          clicksByLevel.delete(deeperLevel)
      return click
    },
  }
}
