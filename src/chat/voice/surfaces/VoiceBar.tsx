import { Square } from 'lucide-react'
import type { ComponentProps } from 'react'
import { Button, IconButton, Spinner } from '../../../kit/ui/index.ts'
import { useChatState } from '../../useChatState.tsx'
import { useVoice, useVoiceStore } from '../useVoice.ts'
import { useVoiceStatus } from '../useVoiceStatus.ts'
import { VoiceBars } from './VoiceBars.tsx'
import './voice-bar.css'

/** Displays the status of a spoken answer, and a button to stop it. */
export default function VoiceBar() {
  const { status } = useVoiceStore()
  const isAwaited = useVoice(() => status.isVisible)
  const isSpeaking = useVoice((state) => state.isSpeaking)
  if (isAwaited) return <VoicePreparingBar />
  return isSpeaking ? <VoiceSpeakingBar /> : null
}

/** Frame of the voice bar. It floats above the composer, between any open side panels. */
const VoiceBarFrame = (props: ComponentProps<'div'>) => (
  <div className="qv-voice-bar-place">
    <div {...props} className="qv-voice-bar" role="status" />
  </div>
)

function VoicePreparingBar() {
  const voice = useVoiceStore()
  const { status, failed } = useVoiceStatus()
  const isReading = useVoice((state) => state.readingMessageId !== null)
  const retryTranscription = useVoice((state) => state.retryTranscription)
  const isAnswering = useChatState((state) => state.isSending)
  return (
    <VoiceBarFrame data-failed={failed || undefined}>
      {!failed && <Spinner />}
      <span>{status ?? 'Preparing audio…'}</span>
      {retryTranscription && (
        <Button tone="primary" size="small" onClick={retryTranscription}>
          Try again
        </Button>
      )}
      {failed && (
        <Button size="small" onClick={voice.cancelVoiceLoading}>
          Continue in text
        </Button>
      )}
      {!failed && isAnswering && !isReading && (
        <Button size="small" onClick={voice.stopVoiceReply}>
          Stop response
        </Button>
      )}
    </VoiceBarFrame>
  )
}

function VoiceSpeakingBar() {
  const voice = useVoiceStore()
  return (
    <VoiceBarFrame>
      <VoiceBars heights={[8, 14, 8, 14]} cycleMs={500} />
      <span>Speaking...</span>
      <IconButton
        icon={<Square aria-hidden fill="currentColor" />}
        label="Stop speaking"
        onClick={voice.stopSpeech}
      />
    </VoiceBarFrame>
  )
}
