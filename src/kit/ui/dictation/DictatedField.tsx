import type { ComponentProps } from 'react'
import { TextAreaField } from '../fields/TextAreaField.tsx'
import { useTruncation } from '../fields/useTruncation.tsx'
import { DictationButton } from './DictationButton.tsx'
import { appendDictation } from './useDictation.ts'

interface DictatedFieldProps extends Omit<ComponentProps<typeof TextAreaField>, 'beside'> {
  /** Label and behavior of the microphone button. */
  dictation?: Omit<ComponentProps<typeof DictationButton>, 'onText' | 'disabled'>
}

/** A long text that can be typed or dictated. Dictated text begins on a new line. */
export function DictatedField({ dictation, ...area }: DictatedFieldProps) {
  const { value, onChange, disabled, readOnly, maxLength = Infinity } = area
  const truncation = useTruncation(value)
  const appendTranscript = (transcript: string) =>
    onChange(truncation.truncate(appendDictation(value ?? '', transcript, '\n'), maxLength))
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
