import { Square, Volume2 } from 'lucide-react'
import { IconButton } from '../../kit/ui/index.ts'
import type { ChatMessage } from '../engine/records.ts'
import { useVoice, useVoiceStore } from './useVoice.ts'

/** Button that reads an answer aloud, or stops reading. */
export function ReadAloudButton({ message }: { message: ChatMessage }) {
  const voice = useVoiceStore()
  const isReading = useVoice((state) => state.readingMessageId === message.id)
  return (
    <IconButton
      icon={isReading ? <Square aria-hidden /> : <Volume2 aria-hidden />}
      label={isReading ? 'Stop Reading' : 'Read Aloud'}
      aria-pressed={isReading}
      onClick={() => voice.readAloud(message)}
    />
  )
}
