import { memo } from 'react'
import { Field, splitWords, type NativeFieldProps } from './Field.tsx'
import { useTruncation } from './useTruncation.tsx'

export const TextAreaField = memo(function TextAreaField(props: NativeFieldProps<'textarea'>) {
  const [words, { field, value, onChange, ...area }] = splitWords(props)
  const truncation = useTruncation(value)
  return (
    <Field {...words} help={truncation.note ?? words.help}>
      {(control) => (
        <textarea
          rows={3}
          {...area}
          {...control}
          value={value ?? ''}
          data-panel-field={field}
          {...truncation.watch(onChange)}
        />
      )}
    </Field>
  )
})
