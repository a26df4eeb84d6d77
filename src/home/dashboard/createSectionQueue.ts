/** Names of the dashboard's sections that an update loads. */
export type SectionsToLoad = 'all' | readonly string[]

/**
 * Collects the sections that the dashboard's next update has to load, even if they haven't changed.
 * The first update loads all sections.
 */
export function createSectionQueue() {
  let sections: SectionsToLoad = 'all'
  /** Whether any other sections may have changed. */
  let needsCheck = false

  return {
    add(added: SectionsToLoad) {
      if (sections === 'all' || added === 'all') sections = 'all'
      else sections = [...new Set([...sections, ...added])]
    },
    /**
     * Requests an update without naming a section. That is enough to load all changed sections,
     * because each update checks for them.
     */
    requestCheck() {
      needsCheck = true
    },
    isEmpty: () => !needsCheck && sections !== 'all' && sections.length === 0,
    /** Returns the sections and clears the queue. */
    takeAll(): SectionsToLoad {
      const taken = sections
      sections = []
      needsCheck = false
      return taken
    },
  }
}
