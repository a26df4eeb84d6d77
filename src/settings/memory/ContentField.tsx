/*
 * Renders a required text area next to a dictation button, both changing the same value through
 * the caller's `onChange`. Spoken text is added to what is already in the field, and the busy
 * state goes both to the caller and to the local state behind `useUnsaved`.
 */
import { useState } from 'react'
import { useUnsaved } from '../../kit/data/index.ts'
import { addSpoken, DictationButton, TextAreaField } from '../../kit/ui/index.ts'

interface ContentFieldProps {
  label: string
  value: string
  onChange: (value: string) => void
  field: string
  error?: string | undefined
  placeholder?: string
  rows: number
  /** Called with true while the user is speaking or the text is being transcribed. */
  onBusy: (busy: boolean) => void
}

/** Text that the assistant should remember, typed or spoken. */
export function ContentField({ onBusy, ...area }: ContentFieldProps) {
  // `onBusy` is split off because the rest of the props are spread onto the text area.
  const { value, onChange } = area
  const [isSpeaking, setSpeaking] = useState(false)
  useUnsaved(isSpeaking)
  return (
    <div className="qv-memory-content">
      <TextAreaField {...area} required />
      <DictationButton
        label="Speak your memory"
        onText={(said) => onChange(addSpoken(value.trim(), said))}
        onBusy={(isBusy) => {
          // Both calls are needed: the local state feeds `useUnsaved`, while the caller's callback
          // lets a dialog block saving.
          setSpeaking(isBusy)
          onBusy(isBusy)
        }}
        fileName="memory_recording"
        words={{
          refused: 'Microphone access is required for voice input.',
          reason: 'Transcription failed: ',
        }}
        longestMs={Infinity}
        largestBytes={Infinity}
        answerWithinMs={Infinity}
      />
    </div>
  )
}
