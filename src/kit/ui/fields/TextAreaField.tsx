import { memo } from 'react'
import { Field, splitWords, type NativeFieldProps } from './Field.tsx'

export const TextAreaField = memo(function TextAreaField(props: NativeFieldProps<'textarea'>) {
  const [words, { field, value, onChange, ...area }] = splitWords(props)
  return (
    <Field {...words}>
      {(control) => (
        <textarea
          rows={3}
          {...area}
          {...control}
          value={value ?? ''}
          data-panel-field={field}
          onChange={(event) => onChange(event.target.value)}
        />
      )}
    </Field>
  )
})
