import { Mic, Square } from 'lucide-react'
import { IconButton } from '../../kit/ui/index.ts'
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
  const isRecording = input === 'recording'
  return (
    <IconButton
      icon={isRecording ? <Square aria-hidden /> : <Mic aria-hidden />}
      label={LABELS[input]}
      className="qv-voice-control qv-shape-composer-control"
      data-state={input}
      disabled={disabled && input === 'idle'}
      busy={input === 'opening' || input === 'transcribing'}
      onClick={isRecording ? voice.finishVoiceRecording : voice.startVoiceRecording}
    />
  )
}
