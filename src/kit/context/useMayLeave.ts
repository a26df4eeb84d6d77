import { use } from 'react'
import { TypedTextsContext } from './useTypedText.ts'

/**
 * Asks once about all that is typed in the panel around, in however many forms, before the part that
 * holds it gives way: `if (mayLeave()) showList()`.
 */
export function useMayLeave(question: string): () => boolean {
  const panel = use(TypedTextsContext)
  return () => panel?.mayLeave(question) ?? true
}
