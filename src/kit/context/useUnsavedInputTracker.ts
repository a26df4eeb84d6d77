import { use, useState } from 'react'
import { createNestedUnsavedInputTracker } from './createNestedUnsavedInputTracker.ts'
import type { UnsavedInputTracker } from './unsavedInputTracker.ts'
import { UnsavedInputContext } from './unsavedInputContext.ts'

/**
 * Tracks the unsaved input in one part of a panel, for navigation that replaces only that part: put
 * `<UnsavedInputContext value={part}>` around it, and call `part.confirmLeave(showNextView)`.
 */
export function useUnsavedInputTracker(): UnsavedInputTracker {
  const panel = use(UnsavedInputContext)
  const [part] = useState(() => createNestedUnsavedInputTracker(panel))
  return part
}
