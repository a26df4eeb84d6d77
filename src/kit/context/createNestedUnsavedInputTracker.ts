import { createUnsavedInputTracker, type UnsavedInputTracker } from './unsavedInputTracker.ts'

/**
 * Creates a tracker for the unsaved input in one part of a panel. Each form registers with both
 * trackers: that of the part handles navigation within the part, and that of the panel handles
 * everything else, such as closing the panel.
 */
export function createNestedUnsavedInputTracker(
  panelTracker: UnsavedInputTracker,
): UnsavedInputTracker {
  const partTracker = createUnsavedInputTracker(panelTracker.isOpen, {
    question: panelTracker.question,
    pendingLeave: panelTracker.pendingLeave,
  })
  return {
    ...partTracker,
    add(input) {
      const removeFromPart = partTracker.add(input)
      const removeFromPanel = panelTracker.add(input)
      return () => {
        removeFromPart()
        removeFromPanel()
      }
    },
    // Only the panel can open again if a save fails after it was closed.
    handleSaveEnd: panelTracker.handleSaveEnd,
  }
}
