import { useState } from 'react'
import { Field, splitWords, type NativeFieldProps } from './Field.tsx'

type NumberFieldProps = Omit<
  NativeFieldProps<'input'>,
  'type' | 'value' | 'onChange' | 'required'
> & {
  value: number | null
  /** Leaving the field brings the number between `min` and `max`. */
  keepsRange?: boolean
} & (MustBeFilled | MayBeEmpty)

/** While it is empty the last number holds, and the browser keeps the form from being sent. */
interface MustBeFilled {
  required: true
  onChange: (value: number) => void
}

interface MayBeEmpty {
  required?: false | undefined
  onChange: (value: number | null) => void
}

/** Takes whole numbers; `step={0.01}` takes money and `step="any"` all there are. */
export function NumberField(props: NumberFieldProps) {
  const [words, { field, value, onChange: _, keepsRange, ...input }] = splitWords(props)
  // "1.50" stays as it is typed. A value that was changed from elsewhere wins.
  const [typed, setTyped] = useState({ text: '', value: null as number | null })
  const leave = () => {
    if (!keepsRange || value === null) return
    const { min = -Infinity, max = Infinity } = input
    const kept = Math.max(Number(min), Math.min(Number(max), value))
    if (kept !== value) props.onChange(kept)
  }
  return (
    <Field {...words}>
      {(control) => (
        <input
          inputMode="decimal"
          {...input}
          {...control}
          type="number"
          data-panel-field={field}
          value={typed.value === value ? typed.text : (value ?? '')}
          onChange={({ target }) => {
            const number = Number.isNaN(target.valueAsNumber) ? null : target.valueAsNumber
            setTyped({ text: target.value, value: number ?? (props.required ? value : null) })
            if (number !== null) props.onChange(number)
            else if (!props.required) props.onChange(null)
          }}
          onBlur={(event) => {
            leave()
            input.onBlur?.(event)
          }}
          onKeyDown={(event) => {
            // It sends the form.
            if (event.key === 'Enter') leave()
            input.onKeyDown?.(event)
          }}
        />
      )}
    </Field>
  )
}
