import { createUnsavedInputTracker, type UnsavedInputTracker } from './unsavedInputTracker.ts'

/**
 * Creates a tracker for the unsaved input in one part of a panel. The tracker of the whole panel
 * includes this input, too.
 */
export function createNestedUnsavedInputTracker(
  panelTracker: UnsavedInputTracker,
): UnsavedInputTracker {
  const part = createUnsavedInputTracker(panelTracker.isOpen, {
    question: panelTracker.question,
    pendingLeave: panelTracker.pendingLeave,
  })
  return {
    ...part,
    // Only the panel can open again if a save fails after it was closed.
    handleSaveEnd: panelTracker.handleSaveEnd,
    isFormOpen: (text) => part.isFormOpen(text) && panelTracker.isFormOpen(text),
    add(input) {
      const removals = [part.add(input), panelTracker.add(input)]
      return () => removals.forEach((remove) => remove())
    },
  }
}
