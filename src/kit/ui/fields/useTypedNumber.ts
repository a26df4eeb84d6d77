import { useState } from 'react'
import { parseNumber } from '../../../lib/numbers.ts'
import { getNumberLimitMessage } from './getNumberLimitMessage.ts'
import type { NumberInputProps } from './numberInputProps.ts'
import { normalizeTypedNumber, readNumberInput, type TypedNumberText } from './typedNumberText.ts'

interface TypedNumber extends TypedNumberText {
  /**
   * The value that the field has while it displays this text: the typed number or, if that isn't
   * reported yet, the previous one. A different value was set elsewhere, and replaces the text.
   */
  expectedValue: number | string | null
}

/**
 * Holds what the user types into a `NumberInput`, and reports the number with `onChange`. The first
 * of these props that is set decides when:
 *
 *                             while typing             on blur or Enter
 *     `reportsOnBlur`         nothing                  the nearest number in range
 *     `checksRangeOnBlur`     each number in range     the nearest number in range
 *     `valueIfEmpty`          each number              the nearest number in range
 *     by default              each number              nothing
 *
 * An empty field is reported like a number in range, except that a `required` number can't be empty.
 * With `valueIfEmpty`, that value is reported on blur instead.
 */
export function useTypedNumber(props: NumberInputProps) {
  const { value, reportsOnBlur, checksRangeOnBlur, valueIfEmpty } = props
  const { min = -Infinity, max = Infinity, step = 1, isMoney = false } = props
  const canBeEmpty = props.isTextValue || (!props.required && valueIfEmpty === undefined)
  const moveIntoRange = (number: number) => Math.max(Number(min), Math.min(Number(max), number))

  const [lastTypedNumber, setTypedNumber] = useState<TypedNumber | null>(null)
  /** Null while the field displays its value. */
  const typedNumber = lastTypedNumber?.expectedValue === value ? lastTypedNumber : null
  /** The number that the user sees, or null if the field is empty or its text is invalid. */
  const visibleNumber = toNumber(typedNumber ? normalizeTypedNumber(typedNumber, isMoney) : value)
  const isIncomplete = visibleNumber === null && Boolean(typedNumber?.text)

  const changeText = (newText: TypedNumberText) => {
    const numberText = normalizeTypedNumber(newText, isMoney)
    const isReported = shouldReportWhileTyping(newText.text, numberText)
    const newValue = isReported ? toValue(numberText) : value
    if (isReported) onChange(newValue)
    setTypedNumber({ ...newText, expectedValue: newValue })
  }
  const shouldReportWhileTyping = (text: string, numberText: string | null) => {
    if (reportsOnBlur) return false
    if (numberText === null) return text === '' && canBeEmpty
    const number = Number(numberText)
    return !checksRangeOnBlur || moveIntoRange(number) === number
  }

  const finishTyping = () => {
    if (!typedNumber) return
    const isCorrected = reportsOnBlur || checksRangeOnBlur || valueIfEmpty !== undefined
    if (isCorrected) reportCorrectedNumber(typedNumber.text)
    else replaceWithNormalizedText(typedNumber)
  }
  const reportCorrectedNumber = (text: string) => {
    setTypedNumber(null)
    const number = getCorrectedNumber(text)
    const canReport = number !== null || canBeEmpty
    if (number !== toNumber(value) && canReport)
      onChange(toValue(number === null ? null : String(number)))
  }
  /**
   * Returns the nearest number in range. If the text is invalid, the previous number replaces it.
   */
  const getCorrectedNumber = (text: string) => {
    const number = text === '' ? (valueIfEmpty ?? null) : (visibleNumber ?? toNumber(value))
    return number === null ? null : moveIntoRange(number)
  }
  /** Replaces "1,50" with "1.50". */
  const replaceWithNormalizedText = (current: TypedNumber) => {
    const text = normalizeTypedNumber(current, isMoney) ?? current.text
    setTypedNumber({ ...current, text, hasTypedPoint: false })
  }

  /** Converts "1.50", or null for an empty field, to the type that `onChange` accepts. */
  const toValue = (numberText: string | null) => {
    if (props.isTextValue) return numberText ?? ''
    return numberText === null ? null : Number(numberText)
  }
  // TypeScript can't tell which variant of `onChange` these props contain.
  const onChange = props.onChange as (newValue: typeof value) => void

  return {
    text: typedNumber ? typedNumber.text : visibleNumber === null ? '' : String(value),
    isIncomplete,
    getValidationMessage() {
      if (isIncomplete) return 'Enter a number.'
      // A stored number can be between two steps.
      const allowedStep = typedNumber ? step : 'any'
      return getNumberLimitMessage(visibleNumber, { min, max, step: allowedStep })
    },
    /** `insertedText` is the part of the input that was typed last, if the browser reports it. */
    handleInput: (input: string, insertedText: string | null) =>
      changeText(readNumberInput(input, insertedText, typedNumber)),
    /** Call this when the user leaves the field or presses Enter. */
    finishTyping,
    changeByStep(direction: 1 | -1) {
      const nextNumber = moveIntoRange((visibleNumber ?? 0) + direction * (Number(step) || 1))
      // Round the result, because 0.1 + 0.2 is 0.30000000000000004.
      changeText({ text: String(Number(nextNumber.toFixed(6))), hasTypedPoint: false })
    },
  }
}

const toNumber = (value: number | string | null) =>
  typeof value === 'string' ? parseNumber(value) : value
