import type { NumberInputProps } from './numberInputProps.ts'
import { useTypedNumber } from './useTypedNumber.ts'

/**
 * A number field without a label. Set an `aria-label`, or use `NumberField`. Technically, it is a
 * text field, because browsers read "84,50" as 8450 if the page is in English.
 */
export function NumberInput(props: NumberInputProps) {
  const { assistantFieldName, isMoney = props.step === 0.01 } = props
  const typedNumber = useTypedNumber({ ...props, isMoney })
  const input = getInputProps(props)
  return (
    <input
      inputMode="decimal"
      autoComplete="off"
      {...input}
      type="text"
      ref={(control) => control?.setCustomValidity(typedNumber.getValidationMessage())}
      data-panel-field={assistantFieldName}
      data-qv-unfinished={typedNumber.isIncomplete || undefined}
      value={typedNumber.text}
      onBeforeInput={(event) => {
        // Ignore typed letters. Text such as "EUR 12" can be pasted: its letters are removed.
        if (/^\p{L}+$/u.test(event.data)) event.preventDefault()
        input.onBeforeInput?.(event)
      }}
      onChange={({ target, nativeEvent }) =>
        typedNumber.handleInput(target.value, (nativeEvent as InputEvent).data)
      }
      onBlur={(event) => {
        typedNumber.finishTyping()
        input.onBlur?.(event)
      }}
      onKeyDown={(event) => {
        const { key } = event
        // Enter submits the form, so report the number first.
        if (key === 'Enter') typedNumber.finishTyping()
        // The up and down arrow keys change the number by one step, but not in money fields: there,
        // users expect them to lead to another line, as in a spreadsheet.
        if ((key === 'ArrowUp' || key === 'ArrowDown') && !input.readOnly && !isMoney) {
          event.preventDefault()
          typedNumber.changeByStep(key === 'ArrowUp' ? 1 : -1)
        }
        input.onKeyDown?.(event)
      }}
    />
  )
}

/** Leaves out the props that `<input>` doesn't have, or that only `useTypedNumber` handles. */
function getInputProps({
  assistantFieldName,
  isMoney,
  isTextValue,
  value,
  onChange,
  reportsOnBlur,
  checksRangeOnBlur,
  valueIfEmpty,
  min,
  max,
  step,
  ...input
}: NumberInputProps) {
  return input
}
