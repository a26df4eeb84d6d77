/** Names of the dashboard's sections that an update loads. */
export type SectionsToLoad = 'all' | readonly string[]

/**
 * Collects the sections that the dashboard's next update has to load, even if they haven't changed.
 * The first update loads all sections.
 */
export function createSectionQueue() {
  let sections: SectionsToLoad = 'all'
  /**
   * Whether the user has changed something that other sections may show. They don't have to be
   * named, because each update checks which sections have changed.
   */
  let hasUnknownChange = false

  return {
    add(added: SectionsToLoad) {
      if (sections === 'all' || added === 'all') sections = 'all'
      else sections = [...new Set([...sections, ...added])]
    },
    addUnknownChange() {
      hasUnknownChange = true
    },
    isEmpty: () => !hasUnknownChange && sections !== 'all' && sections.length === 0,
    /** Returns the sections and clears the queue. */
    takeAll(): SectionsToLoad {
      const taken = sections
      sections = []
      hasUnknownChange = false
      return taken
    },
  }
}
