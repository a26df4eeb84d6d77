/*
 * Shows a microphone button while idle, and otherwise the current phase with a button to cancel.
 * `useDictation` does the recording and transcribing and reports the phase, which alone decides
 * what is rendered; an error appears beside either state.
 */
import { Mic, Square } from 'lucide-react'
import { IconButton } from '../controls/IconButton.tsx'
import { useDictation, type DictationOptions } from './useDictation.ts'
import './dictation.css'

interface DictationButtonProps extends DictationOptions {
  label?: string
  /**
   * Affects only the microphone button, so a dictation that is already running can still be
   * stopped or canceled.
   */
  disabled?: boolean
}

/**
 * Needs a text for each phase except `idle`, which is handled before the lookup.
 */
const STATES = {
  opening: 'Opening microphone…',
  recording: 'Recording…',
  transcribing: 'Transcribing…',
}

/**
 * Lets the user dictate:
 * `<DictationButton onText={(said) => setNote(appendTranscribedText(note, said))} />`.
 */
export function DictationButton({
  label = 'Dictate this field',
  disabled,
  ...options
}: DictationButtonProps) {
  const { phase, error, start, stop, cancel } = useDictation(options)
  return (
    <span className="qv-dictation">
      {phase === 'idle' ? (
        <IconButton
          icon={<Mic aria-hidden="true" />}
          label={label}
          disabled={disabled}
          onClick={start}
        />
      ) : (
        <>
          <span role="status">{STATES[phase]}</span>
          {phase === 'recording' && (
            <IconButton
              icon={<Square aria-hidden="true" />}
              label="Stop and transcribe"
              onClick={stop}
            />
          )}
          <IconButton icon="close" label="Cancel dictation" onClick={cancel} />
        </>
      )}
      {error && <small role="alert">{error}</small>}
    </span>
  )
}
