/** A click on one level of a panel, with what to restore when the user returns to this level. */
export interface LevelClick {
  /** Identifies what the panel displayed, such as a tab or a record. */
  scrollKey: string | undefined
  scrollTop: number
  restoreFocus: () => void
}

export type PanelClickHistory = ReturnType<typeof createPanelClickHistory>

/**
 * Remembers the last click on each level of a panel, from the first level to the current one. A level
 * is named after its back link, and the first one has none:
 *
 *     level                    the user clicks
 *     ""                       "Acme" in the list of customers
 *     "Back to customers"      "Invoice 3" of Acme
 *
 * When the user returns to the list, `enterLevelAndGetLastClick('')` returns the click on "Acme" and
 * forgets the one on "Invoice 3."
 */
export function createPanelClickHistory(currentLevel: string) {
  /** A Map keeps its order, so the levels are sorted from the first to the deepest. */
  const clicksByLevel = new Map<string, LevelClick>()
  return {
    recordClick(click: LevelClick) {
      clicksByLevel.set(currentLevel, click)
    },
    /**
     * Call this when the panel shows another level. Returns undefined unless the user has returned
     * to this level.
     */
    enterLevelAndGetLastClick(level: string): LevelClick | undefined {
      if (level === currentLevel) return undefined
      currentLevel = level
      const lastClick = clicksByLevel.get(level)
      if (lastClick) forgetDeeperLevels(level, clicksByLevel)
      // The panel was opened at a deeper level, so there was no click on the first one.
      else if (level === FIRST_LEVEL) clicksByLevel.clear()
      return lastClick
    },
  }
}

const FIRST_LEVEL = ''

function forgetDeeperLevels(level: string, clicksByLevel: Map<string, LevelClick>) {
  const levels = [...clicksByLevel.keys()]
  const deeperLevels = levels.slice(levels.indexOf(level) + 1)
  for (const deeperLevel of deeperLevels) clicksByLevel.delete(deeperLevel)
}
