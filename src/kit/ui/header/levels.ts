/**
 * The last click on one level of a panel, which led to the next level, with the scroll position and
 * the focus to restore when the user returns.
 */
export interface LevelClick {
  scrollKey: string | undefined
  top: number
  restoreFocus: () => void
}

export type LevelClickHistory = ReturnType<typeof createPanelLevelClickHistory>

/**
 * Remembers the last click on each level of a panel, from the first level to the current one. The
 * levels can be rendered by different components.
 */
export function createPanelLevelClickHistory(currentLevel: string) {
  /** A Map keeps its order, so the levels are sorted from the first to the deepest. */
  const clicksByLevel = new Map<string, LevelClick>()
  return {
    recordClick(click: LevelClick) {
      clicksByLevel.set(currentLevel, click)
    },
    /**
     * Call this when the panel shows another level. If the user has returned from a deeper level,
     * returns the click that had opened the deeper level.
     */
    enterLevel(level: string): LevelClick | undefined {
      if (level === currentLevel) return undefined
      currentLevel = level
      const click = clicksByLevel.get(level)
      if (click) {
        const levels = [...clicksByLevel.keys()]
        const deeperLevels = levels.slice(levels.indexOf(level) + 1)
        for (const deeperLevel of deeperLevels) clicksByLevel.delete(deeperLevel)
      } else if (level === FIRST_LEVEL) {
        // The panel was opened at a deeper level, so there was no click on the first one.
        clicksByLevel.clear()
      }
      return click
    },
  }
}

/** A level is named after its back link, and the first one has none. */
const FIRST_LEVEL = ''
