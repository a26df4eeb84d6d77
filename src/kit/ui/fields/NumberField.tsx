import { useState, type FocusEvent, type KeyboardEvent } from 'react'
import { Field, splitWords, type NativeFieldProps } from './Field.tsx'
import { numberIn, useCommas } from './useCommas.ts'

type NumberFieldProps = Omit<
  NativeFieldProps<'input'>,
  'type' | 'value' | 'onChange' | 'required'
> & {
  value: number | null
  /** Tells no number before the field is left or Enter is pressed. */
  whenLeft?: boolean
  /** Holds back only those that are out of range. */
  keepsRange?: boolean
} & (MustBeFilled | HasUsual | MayBeEmpty)

/** While it is empty the last number holds, and the browser keeps the form from being sent. */
interface MustBeFilled {
  required: true
  usual?: number | undefined
  onChange: (value: number) => void
}

interface HasUsual {
  required?: false | undefined
  /** What the emptied field stands for once it is left. */
  usual: number
  onChange: (value: number) => void
}

interface MayBeEmpty {
  required?: false | undefined
  usual?: undefined
  onChange: (value: number | null) => void
}

/**
 * Takes whole numbers; `step={0.01}` takes money and `step="any"` all there are. What was held back
 * comes between `min` and `max` when the field is left, which then shows what holds.
 */
export function NumberField(props: NumberFieldProps) {
  const [words, { field, value, onChange: _, whenLeft, keepsRange, usual, ...input }] =
    splitWords(props)
  const { min = -Infinity, max = Infinity } = input
  // "1.50" stays as it is typed. A value that was changed from elsewhere wins.
  const [typed, setTyped] = useState<{ text: string; at: number | null } | null>(null)
  const commas = useCommas()
  const shown = typed && typed.at === value ? typed.text : null
  const within = (number: number) => Math.max(Number(min), Math.min(Number(max), number))

  const tell = (number: number | null) => {
    if (number !== null) props.onChange(number)
    else if (!props.required && props.usual === undefined) props.onChange(null)
  }
  const isHeld = (number: number | null) => {
    if (whenLeft) return true
    if (number === null) return props.required || usual !== undefined
    return keepsRange && within(number) !== number
  }
  const leave = ({
    currentTarget,
  }: FocusEvent<HTMLInputElement> | KeyboardEvent<HTMLInputElement>) => {
    if (shown === null || !(whenLeft || keepsRange || usual !== undefined)) return
    const number = numberIn(currentTarget) ?? usual ?? null
    const kept = number === null ? null : within(number)
    setTyped(null)
    if (kept !== value) tell(kept)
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
          value={shown ?? value ?? ''}
          onBeforeInput={(event) => {
            if (!Number.isInteger(Number(input.step ?? 1))) commas.hear(event)
            input.onBeforeInput?.(event)
          }}
          onChange={({ target }) => {
            const { text, number } = commas.read(target)
            const held = isHeld(number)
            setTyped({ text, at: held ? value : number })
            if (!held) tell(number)
          }}
          onBlur={(event) => {
            commas.forget()
            leave(event)
            input.onBlur?.(event)
          }}
          onKeyDown={(event) => {
            // It sends the form.
            if (event.key === 'Enter') leave(event)
            input.onKeyDown?.(event)
          }}
        />
      )}
    </Field>
  )
}
