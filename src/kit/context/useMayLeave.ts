import { use } from 'react'
import { TypedTextsContext } from './useTypedText.ts'

/**
 * Asks once about all that is typed in the panel around, in however many forms, before the part that
 * holds it gives way: `if (mayLeave()) showList()`. A "yes" counts for the whole way: where that leads
 * to another panel, the app doesn't ask again.
 */
export function useMayLeave(question: string): () => boolean {
  const panel = use(TypedTextsContext)
  return () => panel?.mayLeave(question) ?? true
}
