import { use } from 'react'
import { UnsavedInputContext } from './unsavedInputContext.ts'

/**
 * Returns a function for navigation that removes forms of the surrounding panel:
 * `confirmLeave(showList)` waits for pending saves, asks about unsaved input, and then calls
 * `showList`. It may return before that, so put everything that should happen after leaving into
 * `showList`. `question` defaults to the panel's `leaveQuestion`.
 */
export function useConfirmLeave(question?: string): (go: () => void) => void {
  const panel = use(UnsavedInputContext)
  return (onLeave) => panel.confirmLeave(onLeave, question)
}
