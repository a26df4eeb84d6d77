import { Mic, Square } from 'lucide-react'
import { useRef } from 'react'
import type { MicrophoneState } from './engine/contract.ts'
import { useVoice, useVoiceStore } from './useVoice.ts'
import { VoiceControl } from './VoiceControl.tsx'

const LABELS: Record<MicrophoneState, string> = {
  idle: 'Voice input',
  opening: 'Opening microphone…',
  recording: 'Stop recording',
  transcribing: 'Transcribing...',
}

interface MicrophoneButtonProps {
  disabled?: boolean
  /** Whether to ignore clicks for a moment, because the button has just replaced another one. */
  shouldIgnoreClicks?: boolean
}

/** Button that records a spoken message. */
export function MicrophoneButton({
  disabled = false,
  shouldIgnoreClicks = false,
}: MicrophoneButtonProps) {
  const voice = useVoiceStore()
  const input = useVoice((state) => state.input)
  const button = useRef<HTMLButtonElement>(null)
  const isRecording = input === 'recording'
  const cancelRecording = () => {
    voice.cancelVoiceTurn()
    button.current?.focus()
  }
  return (
    <>
      {input === 'idle' ? (
        !disabled && <RetryTranscriptionButton />
      ) : (
        <VoiceControl icon="close" label="Cancel recording" onClick={cancelRecording} />
      )}
      <VoiceControl
        ref={button}
        icon={isRecording ? <Square aria-hidden /> : <Mic aria-hidden />}
        label={LABELS[input]}
        data-state={input}
        disabled={disabled && input === 'idle'}
        busy={input === 'opening' || input === 'transcribing'}
        aria-disabled={shouldIgnoreClicks}
        onClick={() => {
          if (shouldIgnoreClicks) return
          if (isRecording) voice.finishVoiceRecording()
          else voice.startVoiceRecording()
        }}
      />
    </>
  )
}

/**
 * Transcribes the last recording again, so that the user doesn't have to repeat it. While the
 * status of a spoken answer is visible, this button is displayed there instead.
 */
function RetryTranscriptionButton() {
  const { status } = useVoiceStore()
  const retryTranscription = useVoice((state) =>
    status.isVisible ? null : state.retryTranscription,
  )
  if (!retryTranscription) return null
  return <VoiceControl icon="refresh" label="Retry transcription" onClick={retryTranscription} />
}
