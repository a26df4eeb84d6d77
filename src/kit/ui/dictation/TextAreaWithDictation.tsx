import type { ComponentProps } from 'react'
import { TextAreaField } from '../fields/TextAreaField.tsx'
import { useTruncationNotice } from '../fields/useTruncationNotice.tsx'
import { DictationButton } from './DictationButton.tsx'
import { appendTranscribedText } from './useDictation.ts'

interface TextAreaWithDictationProps extends Omit<ComponentProps<typeof TextAreaField>, 'beside'> {
  /** Label and behavior of the microphone button. */
  dictation?: Omit<ComponentProps<typeof DictationButton>, 'onText' | 'disabled'>
}

/** A long text that can be typed or dictated. Dictated text begins on a new line. */
export function TextAreaWithDictation({ dictation, ...area }: TextAreaWithDictationProps) {
  const { value, onChange, disabled, readOnly, maxLength = Infinity } = area
  const truncation = useTruncationNotice(value)
  const appendTranscript = (transcript: string) =>
    onChange(truncation.truncate(appendTranscribedText(value ?? '', transcript, '\n'), maxLength))
  return (
    <TextAreaField
      {...area}
      help={truncation.note ?? area.help}
      beside={
        <DictationButton
          {...dictation}
          disabled={Boolean(disabled || readOnly)}
          onText={appendTranscript}
        />
      }
    />
  )
}
