import { Mic, Square } from 'lucide-react'
import { useRef } from 'react'
import { IconButton } from '../../kit/ui/index.ts'
import { usePhoneWidth } from '../phoneWidth.ts'
import type { VoiceInput } from './engine/contract.ts'
import { useVoice, useVoiceStore } from './useVoice.ts'
import './controls.css'

const LABELS: Record<VoiceInput, string> = {
  idle: 'Voice input',
  opening: 'Opening microphone…',
  recording: 'Stop recording',
  transcribing: 'Transcribing...',
}

/** Speaks a message instead of typing it. */
export function MicrophoneButton({ disabled = false }: { disabled?: boolean }) {
  const voice = useVoiceStore()
  const input = useVoice((state) => state.input)
  const button = useRef<HTMLButtonElement>(null)
  const isRecording = input === 'recording'
  // On phones, what lies over the conversation offers it.
  const isCancellable = !usePhoneWidth() && (isRecording || input === 'opening')
  const cancel = () => {
    voice.cancelVoiceTurn()
    button.current?.focus()
  }
  return (
    <>
      {isCancellable && (
        <IconButton
          icon="close"
          label="Cancel recording"
          className="qv-voice-control qv-shape-composer-control"
          onClick={cancel}
        />
      )}
      <IconButton
        ref={button}
        icon={isRecording ? <Square aria-hidden /> : <Mic aria-hidden />}
        label={LABELS[input]}
        className="qv-voice-control qv-shape-composer-control"
        data-state={input}
        disabled={disabled && input === 'idle'}
        busy={input === 'opening' || input === 'transcribing'}
        onClick={isRecording ? voice.finishVoiceRecording : voice.startVoiceRecording}
      />
    </>
  )
}
