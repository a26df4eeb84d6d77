import type { ChatMessage } from '../../engine/records.ts'
import { useChat } from '../../useChat.tsx'
import { useVoice } from '../../voice/useVoice.ts'

/** Shows on the newest answer that it is being spoken. */
export function SpeakingBadge({ message }: { message: ChatMessage }) {
  // An earlier answer that is being read leaves the newest one silent.
  const isSpeaking = useVoice(
    ({ isSpeaking: isHeard, readingMessageId }) =>
      isHeard && (readingMessageId === null || readingMessageId === message.id),
  )
  const isNewest = useChat(({ messages }) => messages.at(-1)?.id === message.id)
  if (!isSpeaking || !isNewest) return null
  return (
    <span className="qv-speaking">
      <i />
      <i />
      <i />
      Speaking
    </span>
  )
}
