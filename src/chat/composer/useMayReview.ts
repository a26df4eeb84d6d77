import { session } from '../../lib/session.ts'
import { useChatHost } from '../useChat.tsx'

/** Reviews are for those who work for the business, and lead to the panel with their results. */
export function useMayReview(): boolean {
  const host = useChatHost()
  const { role = 'client' } = session()
  return role !== 'client' && host.offers('document_review')
}
