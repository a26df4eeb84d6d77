import { Field, splitWords, type NativeFieldProps } from './Field.tsx'

export function TextField(props: NativeFieldProps<'input'>) {
  const [words, { field, value, onChange, ...input }] = splitWords(props)
  return (
    <Field {...words}>
      {(control) => (
        <input
          {...input}
          {...control}
          value={value ?? ''}
          data-panel-field={input.type === 'password' ? undefined : field}
          onChange={(event) => onChange(event.target.value)}
        />
      )}
    </Field>
  )
}
