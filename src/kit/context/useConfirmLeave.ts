import { use } from 'react'
import { UnsavedInputContext } from './unsavedInputContext.ts'

/**
 * Returns a function for navigation that unmounts forms of the surrounding panel:
 * `confirmLeave(showList)` waits for pending saves, asks about unsaved input, and then calls
 * `showList`. `confirmLeave` may return before `showList` is called, so put everything that should
 * happen after leaving into `showList`. `question` defaults to the panel's `leaveQuestion`.
 */
export function useConfirmLeave(question?: string): (go: () => void) => void {
  const panel = use(UnsavedInputContext)
  return (onLeave) => panel.confirmLeave(onLeave, question)
}
