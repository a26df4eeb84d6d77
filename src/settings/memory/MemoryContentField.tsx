import { useState } from 'react'
import { useUnsavedWorkTracker } from '../../kit/data/index.ts'
import { appendTranscribedText, DictationButton, TextAreaField } from '../../kit/ui/index.ts'

interface ContentFieldProps {
  label: string
  value: string
  onChange: (value: string) => void
  assistantFieldName: string
  error?: string | undefined
  placeholder?: string
  rows: number
  /** Called with true while the user is speaking or the text is being transcribed. */
  onBusy: (busy: boolean) => void
}

/** Field for the text that the assistant should remember. Users can type or dictate it. */
export function MemoryContentField({ onBusy, ...fieldProps }: ContentFieldProps) {
  const { value, onChange } = fieldProps
  const [isDictating, setDictating] = useState(false)
  useUnsavedWorkTracker(isDictating)
  return (
    <div className="qv-memory-content">
      <TextAreaField {...fieldProps} required />
      <DictationButton
        label="Speak your memory"
        onText={(transcript) => onChange(appendTranscribedText(value.trim(), transcript))}
        onBusy={(isBusy) => {
          setDictating(isBusy)
          onBusy(isBusy)
        }}
        fileName="memory_recording"
        messages={{
          refused: 'Microphone access is required for voice input.',
          reasonPrefix: 'Transcription failed: ',
        }}
        maxRecordingMs={Infinity}
        maxBytes={Infinity}
        transcriptionTimeoutMs={Infinity}
      />
    </div>
  )
}
