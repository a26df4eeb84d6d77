import type { ChatState } from '../../engine/contract.ts'
import type { ChatMessage } from '../../engine/records.ts'
import { isFailure } from './announcementOf.ts'

/** What has come into a conversation while somebody listens to it. */
export interface Arrivals {
  /** All messages by then; null while they aren't known. */
  known: ReadonlySet<string> | null
  /** The latest of the assistant to arrive. */
  latest: readonly string[]
}

export const NO_ARRIVALS: Arrivals = { known: null, latest: [] }
/** What a history brings was there before. */
const LOADING: Arrivals = { known: null, latest: [] }

/** The next state, or the same one as long as nothing has come. */
export function noteArrivals(
  before: Arrivals,
  {
    messages,
    isSending,
    historyLoading,
  }: Pick<ChatState, 'messages' | 'isSending' | 'historyLoading'>,
): Arrivals {
  if (historyLoading) return LOADING
  // An answer that grows is heard as a whole.
  if (isSending) return before
  const { known } = before
  const isNews = (message: ChatMessage) =>
    isFailure(message) || (before !== LOADING && message.locallySubmittedAt !== undefined)
  const arrived = known
    ? messages.filter(({ id }) => !known.has(id))
    : messages.slice(-1).filter(isNews)
  if (known && arrived.length === 0) return before
  const latest = arrived.filter(({ role }) => role === 'assistant').map(({ id }) => id)
  return {
    known: new Set(messages.map(({ id }) => id)),
    latest: latest.length > 0 ? latest : before.latest,
  }
}
