/** Names of the dashboard's sections that an update loads. */
export type SectionsToLoad = 'all' | readonly string[]

export type SectionQueue = ReturnType<typeof createSectionQueue>

/**
 * Collects the sections that the dashboard's next update has to load, even if they haven't changed.
 * The first update loads all sections.
 */
export function createSectionQueue() {
  let sections: SectionsToLoad = 'all'
  /**
   * Whether the user has changed something that the dashboard may show. An update is then needed
   * even if no section is queued, because each update checks which sections have changed.
   */
  let isChangeCheckRequested = false

  return {
    add(added: SectionsToLoad) {
      if (sections === 'all' || added === 'all') sections = 'all'
      else sections = [...new Set([...sections, ...added])]
    },
    requestChangeCheck() {
      isChangeCheckRequested = true
    },
    isEmpty: () => !isChangeCheckRequested && sections !== 'all' && sections.length === 0,
    /** Returns the sections and clears the queue. */
    takeAll(): SectionsToLoad {
      const taken = sections
      sections = []
      isChangeCheckRequested = false
      return taken
    },
  }
}
