import { useState } from 'react'
import {
  extractNumberText,
  normalizeMoneyText,
  normalizeNumberText,
  parseNumber,
} from '../../../lib/numbers.ts'
import { getNumberLimitMessage } from './getNumberLimitMessage.ts'
import type { NumberInputProps } from './numberInputProps.ts'

/**
 * Text that the user has typed into a number field, such as "1,50". It is displayed unchanged until
 * the value changes elsewhere.
 */
interface TypedNumber {
  text: string
  /** The number in the text, such as "1.50", or null if there is none. */
  numberText: string | null
  /**
   * Whether the point in the text was inserted by the field, for example after an arrow key. It is
   * then always a decimal point. A point that the user has typed can also separate thousands.
   */
  hasGeneratedPoint: boolean
  /**
   * The field's value right after this text was typed, whether or not the number was reported. If
   * the current value differs, it was changed elsewhere, and the text is outdated.
   */
  valueAfterTyping: number | string | null
}

/**
 * Holds what the user types into a `NumberInput`, and reports the number with `onChange`:
 *
 *                             while typing             on blur or Enter
 *     by default              each number              nothing
 *     `checksRangeOnBlur`     each number in range     the nearest number in range
 *     `reportsOnBlur`         nothing                  the nearest number in range
 *     `valueIfEmpty`          each number              the nearest number in range
 *
 * An empty field is reported like a number in range, except that a `required` number can't be empty.
 * With `valueIfEmpty`, that value is reported on blur instead.
 */
export function useTypedNumber(props: NumberInputProps) {
  const { value, reportsOnBlur, checksRangeOnBlur, valueIfEmpty } = props
  const { min = -Infinity, max = Infinity, step = 1, isMoney = false } = props
  const [lastTypedNumber, setTypedNumber] = useState<TypedNumber | null>(null)
  const isTextOutdated = lastTypedNumber?.valueAfterTyping !== value
  const typedNumber = isTextOutdated ? null : lastTypedNumber
  /** The number that the field displays, or null if it is empty or invalid. */
  const number = toNumber(typedNumber ? typedNumber.numberText : value)
  const isIncomplete = number === null && Boolean(typedNumber?.text)
  const canBeEmpty = props.isTextValue || (!props.required && props.valueIfEmpty === undefined)
  const moveIntoRange = (candidate: number) =>
    Math.max(Number(min), Math.min(Number(max), candidate))

  /** Calls `onChange` with the number, and returns the new value. */
  const reportNumber = (numberText: string | null) => {
    if (props.isTextValue) {
      props.onChange(numberText ?? '')
      return numberText ?? ''
    }
    if (numberText !== null) props.onChange(Number(numberText))
    else if (canBeEmpty) props.onChange(null)
    return numberText === null ? null : Number(numberText)
  }

  const isReportedWhileTyping = (text: string, numberText: string | null) => {
    if (reportsOnBlur) return false
    if (numberText === null) return text === '' && canBeEmpty
    return !checksRangeOnBlur || moveIntoRange(Number(numberText)) === Number(numberText)
  }
  const storeTypedNumber = (typed: Omit<TypedNumber, 'valueAfterTyping'>) => {
    const isReported = isReportedWhileTyping(typed.text, typed.numberText)
    const valueAfterTyping = isReported ? reportNumber(typed.numberText) : value
    setTypedNumber({ ...typed, valueAfterTyping })
  }

  /** Reports the number when the user leaves the field or presses Enter. */
  const reportFinalNumber = ({ text }: TypedNumber) => {
    setTypedNumber(null)
    const numberIfEmpty = valueIfEmpty ?? null
    // Invalid text is replaced by the previous number.
    const finalNumber = number ?? (text === '' ? numberIfEmpty : toNumber(value))
    const numberInRange = finalNumber === null ? null : moveIntoRange(finalNumber)
    if (numberInRange !== toNumber(value))
      reportNumber(numberInRange === null ? null : String(numberInRange))
  }
  /** Replaces "1,50" with "1.50". */
  const tidyText = (typed: TypedNumber) =>
    setTypedNumber({ ...typed, text: typed.numberText ?? typed.text, hasGeneratedPoint: true })

  return {
    text: typedNumber ? typedNumber.text : number === null ? '' : String(value),
    isIncomplete,
    getValidationMessage() {
      if (isIncomplete) return 'Enter a number.'
      // A stored number can be between two steps.
      const allowedStep = typedNumber ? step : 'any'
      return getNumberLimitMessage(number, { min, max, step: allowedStep })
    },
    /** `insertedText` is the part of the input that was typed last, if the browser reports it. */
    handleInput: (input: string, insertedText: string | null) =>
      storeTypedNumber(parseInput(input, insertedText, typedNumber, isMoney)),
    /** Call this when the user leaves the field or presses Enter. */
    finalize() {
      if (!typedNumber) return
      const canChangeOnBlur = reportsOnBlur || checksRangeOnBlur || valueIfEmpty !== undefined
      if (canChangeOnBlur) reportFinalNumber(typedNumber)
      else tidyText(typedNumber)
    },
    changeByStep(direction: 1 | -1) {
      const nextNumber = moveIntoRange((number ?? 0) + direction * (Number(step) || 1))
      // Round the result, because 0.1 + 0.2 is 0.30000000000000004.
      const numberText = String(Number(nextNumber.toFixed(6)))
      storeTypedNumber({ text: numberText, numberText, hasGeneratedPoint: true })
    },
  }
}

/**
 * Reads what the user has typed. On a system with a decimal comma, "1.250" is 1250 in a field for
 * money. But if the field displayed "1.25" and the user adds a zero, it is still 1.25.
 */
function parseInput(
  input: string,
  insertedText: string | null,
  previous: TypedNumber | null,
  isMoney: boolean,
): Omit<TypedNumber, 'valueAfterTyping'> {
  const text = extractNumberText(input)
  const isPointTyped = /[.．٫]/.test(insertedText ?? '')
  const hasGeneratedPoint = !isPointTyped && (previous?.hasGeneratedPoint ?? true)
  const numberText =
    isMoney && !hasGeneratedPoint ? normalizeMoneyText(text) : normalizeNumberText(text)
  return { text, numberText, hasGeneratedPoint }
}

const toNumber = (value: number | string | null) =>
  typeof value === 'string' ? parseNumber(value) : value
