import { createUnsavedInputTracker, type UnsavedInputTracker } from './unsavedInputTracker.ts'

/**
 * Tracks the unsaved input in one part of a panel. The panel's own tracker includes this input,
 * too.
 */
export function createNestedTracker(panel: UnsavedInputTracker): UnsavedInputTracker {
  const part = createUnsavedInputTracker(panel.isOpen, {
    question: panel.question,
    pendingLeave: panel.pendingLeave,
  })
  return {
    ...part,
    handleSaveEnd: panel.handleSaveEnd,
    isInView: (text) => part.isInView(text) && panel.isInView(text),
    add(input) {
      const removals = [part.add(input), panel.add(input)]
      return () => removals.forEach((remove) => remove())
    },
  }
}
