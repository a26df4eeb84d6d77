import { memo } from 'react'
import { Field, splitWords, type NativeFieldProps } from './Field.tsx'
import { useLeftOut } from './useLeftOut.tsx'

export const TextAreaField = memo(function TextAreaField(props: NativeFieldProps<'textarea'>) {
  const [words, { field, value, onChange, ...area }] = splitWords(props)
  const leftOut = useLeftOut(value)
  return (
    <Field {...words} help={leftOut.note ?? words.help}>
      {(control) => (
        <textarea
          rows={3}
          {...area}
          {...control}
          value={value ?? ''}
          data-panel-field={field}
          {...leftOut.watch(onChange)}
        />
      )}
    </Field>
  )
})
