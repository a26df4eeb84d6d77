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
      // The first level, whose name is empty, has no click if the panel was opened at a deeper one.
      const hasReturned = click !== undefined || level === ''
      if (hasReturned) {
        const names = [...clicksByLevel.keys()]
        const deeperLevels = names.slice(names.indexOf(level) + 1)
        for (const deeperLevel of deeperLevels) clicksByLevel.delete(deeperLevel)
      }
      return click
    },
  }
}
