import { useState } from 'react'
import { useSession } from '../../../kit/data/index.ts'
import { personaName } from '../../../lib/session.ts'
import { useChatState } from '../../useChatState.tsx'
import { NO_ARRIVALS, detectNewMessages } from './arrivals.ts'
import { getScreenReaderAnnouncement } from './announcementOf.ts'

/**
 * Maximum number of messages that a screen reader announces at once. After an absence, there may be
 * more, but these are easier to read in the list.
 */
const MAX_ANNOUNCEMENTS = 3

/** Announces messages to screen readers that arrive while the conversation is open. */
export default function MessageAnnouncer() {
  const persona = useSession(personaName)
  const isSending = useChatState((state) => state.isSending)
  const historyLoading = useChatState((state) => state.historyLoading)
  const messages = useChatState((state) => (state.isSending ? NONE : state.messages))
  const [arrivals, setArrivals] = useState(NO_ARRIVALS)
  const nextArrivals = detectNewMessages(arrivals, { messages, isSending, historyLoading })
  if (nextArrivals !== arrivals) setArrivals(nextArrivals)
  // While a message is being answered, screen readers announce nothing else.
  if (isSending) return <span>{persona} is thinking…</span>
  const announcements = messages
    .filter(({ id }) => nextArrivals.latest.includes(id))
    .flatMap((message) => getScreenReaderAnnouncement(message, persona) || [])
  // The key makes screen readers announce the same text again.
  return (
    <span key={nextArrivals.latest.at(-1)}>
      {announcements.slice(-MAX_ANNOUNCEMENTS).join(' ')}
    </span>
  )
}

const NONE = [] as const
