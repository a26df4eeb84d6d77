import { use } from 'react'
import { UnsavedInputContext } from './unsavedInputContext.ts'

/**
 * For navigation that removes forms of the surrounding panel: `confirmLeave(showList)`. It asks
 * about unsaved input, then calls `showList`, immediately or once pending saves have finished. Put
 * everything that follows from leaving into that function, because `confirmLeave` may return before
 * it runs. After a yes, the app doesn't ask again if the navigation leads to another panel. Without
 * `question`, the panel's `leaveQuestion` is asked.
 */
export function useConfirmLeave(question?: string): (go: () => void) => void {
  const panel = use(UnsavedInputContext)
  return (go) => panel.confirmLeave(go, question)
}
