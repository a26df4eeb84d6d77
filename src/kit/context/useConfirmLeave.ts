import { use } from 'react'
import { TypedTextsContext } from './typedTextsContext.ts'

/**
 * For a way that takes forms of the panel around away: `confirmLeave(showList)`. It goes at once, or once
 * what is on its way is saved, and asks first about all else that is typed there, in however many
 * forms. So what follows from going belongs into the function, and nothing waits for it. A "yes"
 * counts for the whole way: where that leads to another panel, the app doesn't ask again. Without a
 * question of its own it asks the panel's `leaveQuestion`.
 */
export function useConfirmLeave(question?: string): (go: () => void) => void {
  const panel = use(TypedTextsContext)
  return (go) => panel.confirmLeave(go, question)
}
