import { useState } from 'react'
import { useSession } from '../../../kit/data/index.ts'
import { personaName } from '../../../lib/session.ts'
import { useChatState } from '../../useChatState.tsx'
import { NO_ARRIVALS, detectNewMessages } from './arrivals.ts'
import { getScreenReaderAnnouncement } from './announcementOf.ts'

/**
 * Maximum number of new messages that a screen reader announces at once. If more have arrived, only
 * the latest ones are announced.
 */
const MAX_ANNOUNCEMENTS = 3

/** Makes screen readers announce messages that arrive while the conversation is open. */
export default function MessageAnnouncer() {
  const persona = useSession(personaName)
  const isSending = useChatState((state) => state.isSending)
  const historyLoading = useChatState((state) => state.historyLoading)
  const messages = useChatState((state) => (state.isSending ? NONE : state.messages))
  const [arrivals, setArrivals] = useState(NO_ARRIVALS)
  const nextArrivals = detectNewMessages(arrivals, { messages, isSending, historyLoading })
  if (nextArrivals !== arrivals) setArrivals(nextArrivals)
  // While an answer is pending, screen readers only announce this line, not new messages.
  if (isSending) return <span>{persona} is thinking…</span>
  const announcements = messages
    .filter(({ id }) => nextArrivals.latest.includes(id))
    .flatMap((message) => getScreenReaderAnnouncement(message, persona) || [])
  // The new key replaces the element, so that screen readers announce a message even if its text is
  // the same as that of the previous one.
  return (
    <span key={nextArrivals.latest.at(-1)}>
      {announcements.slice(-MAX_ANNOUNCEMENTS).join(' ')}
    </span>
  )
}

const NONE = [] as const
