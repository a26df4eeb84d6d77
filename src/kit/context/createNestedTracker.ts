import { createUnsavedInputTracker, type UnsavedInputTracker } from './unsavedInputTracker.ts'

/** Tracks the unsaved input in one part of a panel. It also counts as the panel's. */
export function createNestedTracker(panel: UnsavedInputTracker): UnsavedInputTracker {
  const part = createUnsavedInputTracker(panel.isOpen, {
    question: panel.question,
    pendingLeave: panel.pendingLeave,
  })
  return {
    ...part,
    saveEnded: panel.saveEnded,
    isInView: (text) => part.isInView(text) && panel.isInView(text),
    add(text) {
      const removals = [part.add(text), panel.add(text)]
      return () => removals.forEach((remove) => remove())
    },
  }
}
