import type { ChatMessage } from '../../engine/records.ts'
import { useChatState } from '../../useChatState.tsx'
import { useVoice } from '../../voice/useVoice.ts'

/** Indicates on the latest answer that it's being read aloud. */
export function ReadingAloudBadge({ message }: { message: ChatMessage }) {
  // `isSpeaking` is also true while an earlier answer is being read aloud, so check which message
  // it is.
  const isSpeaking = useVoice(
    ({ isSpeaking: isHeard, readingMessageId }) =>
      isHeard && (readingMessageId === null || readingMessageId === message.id),
  )
  const isNewest = useChatState(({ messages }) => messages.at(-1)?.id === message.id)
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
