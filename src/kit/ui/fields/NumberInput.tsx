import { useState, type ComponentProps } from 'react'
import {
  normalizeNumberText,
  normalizeMoneyText,
  parseNumber,
  extractNumberText,
} from '../../../lib/numbers.ts'

type OwnProps = 'ref' | 'type' | 'value' | 'onChange' | 'required'

export type NumberInputProps = Omit<ComponentProps<'input'>, OwnProps> & {
  /** Name by which the assistant identifies this field when it reads the panel. */
  field?: string | undefined
  /** Reports a number only when the field loses the focus or Enter is pressed. */
  reportsOnBlur?: boolean
  /** Reports a number that is out of range only when the field loses the focus. */
  checksRangeOnBlur?: boolean
  /**
   * Whether the number is an amount of money. If the user's system has a decimal comma, "1.250" is
   * read as 1250. Defaults to true for `step={0.01}`.
   */
  isMoney?: boolean
} & (TextValueProps | RequiredValueProps | DefaultValueProps | OptionalValueProps)

/** For records that store numbers as text: "84,50" becomes "84.50", and an empty field is "". */
interface TextValueProps {
  isTextValue: true
  required?: boolean | undefined
  valueIfEmpty?: undefined
  value: string
  onChange: (digits: string) => void
}

/**
 * For a required number. While the field is empty, the previous number is kept, and the browser
 * doesn't submit the form.
 */
interface RequiredValueProps {
  isTextValue?: false | undefined
  required: true
  valueIfEmpty?: number | undefined
  value: number | null
  onChange: (value: number) => void
}

interface DefaultValueProps {
  isTextValue?: false | undefined
  required?: false | undefined
  /** The value of an empty field once it has lost the focus. */
  valueIfEmpty: number
  value: number | null
  onChange: (value: number) => void
}

interface OptionalValueProps {
  isTextValue?: false | undefined
  required?: false | undefined
  valueIfEmpty?: undefined
  value: number | null
  onChange: (value: number | null) => void
}

/**
 * Text that the user has typed into a number field, such as "1,50". It is displayed unchanged until
 * the value changes elsewhere.
 */
interface TypedNumber {
  text: string
  digits: string | null
  /**
   * Whether the point in the text was inserted by the field, for example after an arrow key. It is
   * then always a decimal point. A point that the user has typed can also separate thousands.
   */
  hasGeneratedPoint: boolean
  /**
   * The field's value right after this text was typed. If the current value differs, it was changed
   * elsewhere, and the text is outdated.
   */
  reportedValue: number | string | null
}

/**
 * A number field without a label. Set an `aria-label`, or use `NumberField`. Technically, it is a
 * text field, because browsers read "84,50" as 8450 if the page is in English.
 */
export function NumberInput(props: NumberInputProps) {
  const {
    isTextValue,
    field,
    value,
    onChange: _,
    reportsOnBlur,
    checksRangeOnBlur,
    valueIfEmpty,
    ...rest
  } = props
  const { min = -Infinity, max = Infinity, step = 1, isMoney = step === 0.01, ...input } = rest
  const [typedNumber, setTypedNumber] = useState<TypedNumber | null>(null)
  const currentInput = typedNumber && typedNumber.reportedValue === value ? typedNumber : null
  const displayedText = currentInput?.text ?? null
  const number = toNumber(currentInput ? currentInput.digits : value)
  const isIncomplete = number === null && Boolean(displayedText)
  const clampToRange = (candidate: number) =>
    Math.max(Number(min), Math.min(Number(max), candidate))

  /** Calls `onChange` with the number, and returns the new value. */
  const reportEnteredNumber = (digits: string | null) => {
    if (props.isTextValue) {
      props.onChange(digits ?? '')
      return digits ?? ''
    }
    if (digits !== null) props.onChange(Number(digits))
    else if (!props.required && props.valueIfEmpty === undefined) props.onChange(null)
    return digits === null ? null : Number(digits)
  }
  const shouldReportChangeOnBlur = (text: string, digits: string | null) => {
    if (reportsOnBlur) return true
    if (digits !== null)
      return Boolean(checksRangeOnBlur) && clampToRange(Number(digits)) !== Number(digits)
    // Don't report invalid text yet, nor an empty field that can't stay empty.
    return text !== '' || valueIfEmpty !== undefined || (!isTextValue && Boolean(props.required))
  }
  const updateAndReportInput = (text: string, digits: string | null, hasGeneratedPoint: boolean) =>
    setTypedNumber({
      text,
      digits,
      hasGeneratedPoint,
      reportedValue: shouldReportChangeOnBlur(text, digits) ? value : reportEnteredNumber(digits),
    })
  /** Returns the number to save when the field loses the focus. */
  const getFinalNumber = () => {
    if (number !== null) return number
    if (displayedText === '') return valueIfEmpty ?? null
    // Invalid text is replaced by the previous number.
    return toNumber(value)
  }
  const finalizeEnteredNumber = () => {
    if (!currentInput) return
    // The number was already reported while the user was typing, so only tidy its text: "1,50"
    // becomes "1.50".
    if (!reportsOnBlur && !checksRangeOnBlur && valueIfEmpty === undefined) {
      setTypedNumber({
        ...currentInput,
        text: currentInput.digits ?? currentInput.text,
        hasGeneratedPoint: true,
      })
      return
    }
    setTypedNumber(null)
    const finalNumber = getFinalNumber()
    const clampedNumber = finalNumber === null ? null : clampToRange(finalNumber)
    if (clampedNumber !== toNumber(value))
      reportEnteredNumber(clampedNumber === null ? null : String(clampedNumber))
  }
  const changeByStep = (direction: 1 | -1) => {
    const nextNumber = clampToRange((number ?? 0) + direction * (Number(step) || 1))
    // Round the result, because 0.1 + 0.2 is 0.30000000000000004.
    const digits = String(Number(nextNumber.toFixed(6)))
    updateAndReportInput(digits, digits, true)
  }
  const getValidationMessage = () => {
    if (isIncomplete) return 'Enter a number.'
    // A stored number can be between two steps.
    const allowedStep = displayedText === null ? 'any' : step
    return getNumberLimitMessage(number, { min, max, step: allowedStep })
  }
  return (
    <input
      inputMode="decimal"
      autoComplete="off"
      {...input}
      type="text"
      ref={(control) => control?.setCustomValidity(getValidationMessage())}
      data-panel-field={field}
      data-qv-unfinished={isIncomplete || undefined}
      value={displayedText ?? (number === null ? '' : String(value))}
      onBeforeInput={(event) => {
        // Ignore typed letters. Text such as "EUR 12" can be pasted: its letters are removed.
        if (/^\p{L}+$/u.test(event.data)) event.preventDefault()
        input.onBeforeInput?.(event)
      }}
      onChange={({ target, nativeEvent }) => {
        const text = extractNumberText(target.value)
        const isPointTyped = /[.．٫]/.test((nativeEvent as InputEvent).data ?? '')
        const hasGeneratedPoint = !isPointTyped && (currentInput?.hasGeneratedPoint ?? true)
        const digits =
          isMoney && !hasGeneratedPoint ? normalizeMoneyText(text) : normalizeNumberText(text)
        updateAndReportInput(text, digits, hasGeneratedPoint)
      }}
      onBlur={(event) => {
        finalizeEnteredNumber()
        input.onBlur?.(event)
      }}
      onKeyDown={(event) => {
        const { key } = event
        // Enter submits the form, so report the number first.
        if (key === 'Enter') finalizeEnteredNumber()
        // The up and down arrow keys change the number by one step, but not in money fields: there,
        // users expect them to lead to another line, as in a spreadsheet.
        if ((key === 'ArrowUp' || key === 'ArrowDown') && !input.readOnly && !isMoney) {
          event.preventDefault()
          changeByStep(key === 'ArrowUp' ? 1 : -1)
        }
        input.onKeyDown?.(event)
      }}
    />
  )
}

const toNumber = (value: number | string | null) =>
  typeof value === 'string' ? parseNumber(value) : value

type Limits = Pick<ComponentProps<'input'>, 'min' | 'max' | 'step'>

/** Returns the browser's own message for a number outside of the limits, in the user's language. */
function getNumberLimitMessage(number: number | null, limits: Limits): string {
  const input = document.createElement('input')
  input.type = 'number'
  for (const [name, limit] of Object.entries(limits)) input.setAttribute(name, String(limit))
  input.value = String(number ?? '')
  return input.validationMessage
}
