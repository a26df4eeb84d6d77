import { memo } from 'react'
import { Field, splitWords, type NativeFieldProps } from './Field.tsx'

/** In a form of many fields, a key draws the one that it is typed in. */
export const TextField = memo(function TextField(props: NativeFieldProps<'input'>) {
  const [words, { field, value, onChange, ...input }] = splitWords(props)
  return (
    <Field {...words}>
      {(control) => (
        <input
          max={LATEST[input.type ?? '']}
          {...input}
          {...control}
          value={value ?? ''}
          data-panel-field={input.type === 'password' ? undefined : field}
          onChange={(event) => onChange(event.target.value)}
        />
      )}
    </Field>
  )
})

/** Else the browser takes years of six digits, which nobody can read afterwards. */
const LATEST: Readonly<Record<string, string>> = {
  date: '9999-12-31',
  'datetime-local': '9999-12-31T23:59',
  month: '9999-12',
}
