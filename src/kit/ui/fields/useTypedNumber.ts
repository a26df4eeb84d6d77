import { useState } from 'react'
import { parseNumber } from '../../../lib/numbers.ts'
import { getNumberLimitMessage } from './getNumberLimitMessage.ts'
import type { NumberInputProps } from './numberInputProps.ts'
import { normalizeTypedNumber, readNumberInput, type TypedNumberText } from './typedNumberText.ts'

/**
 * When a field reports its number with `onChange`:
 *
 *                     while typing             on blur or Enter
 *     `onlyOnBlur`    nothing                  the nearest number in range
 *     `inRange`       each number in range     the nearest number in range
 *     `corrected`     each number              the nearest number in range
 *     `asTyped`       each number              nothing
 */
type ReportMode = 'onlyOnBlur' | 'inRange' | 'corrected' | 'asTyped'

function getReportMode(props: NumberInputProps): ReportMode {
  if (props.reportsOnBlur) return 'onlyOnBlur'
  if (props.checksRangeOnBlur) return 'inRange'
  return props.valueIfEmpty === undefined ? 'asTyped' : 'corrected'
}

interface TypedNumber extends TypedNumberText {
  /**
   * The value that the field has while it displays this text: the typed number or, if that isn't
   * reported yet, the previous one. A different value was set elsewhere, and replaces the text.
   */
  expectedValue: number | string | null
}

/** Holds what the user types into a `NumberInput`, and reports the number. */
export function useTypedNumber(props: NumberInputProps) {
  const { value, valueIfEmpty, isMoney = false } = props
  const { min = -Infinity, max = Infinity, step = 1 } = props
  const reportMode = getReportMode(props)
  const canBeEmpty = props.isTextValue || (!props.required && valueIfEmpty === undefined)
  const moveIntoRange = (number: number) => Math.max(Number(min), Math.min(Number(max), number))

  const [lastTypedNumber, setTypedNumber] = useState<TypedNumber | null>(null)
  /** Null while the field displays its value. */
  const typedNumber = lastTypedNumber?.expectedValue === value ? lastTypedNumber : null
  /** The number that the user sees, or null if the field is empty or its text is invalid. */
  const visibleNumber = toNumber(typedNumber ? normalizeTypedNumber(typedNumber, isMoney) : value)
  const isIncomplete = visibleNumber === null && Boolean(typedNumber?.text)

  const changeText = (newText: TypedNumberText) => {
    const numberText = newText.text && normalizeTypedNumber(newText, isMoney)
    const isReported = numberText !== null && shouldReportWhileTyping(numberText)
    const newValue = isReported ? toValue(numberText) : value
    if (isReported) onChange(newValue)
    setTypedNumber({ ...newText, expectedValue: newValue })
  }
  const shouldReportWhileTyping = (numberText: string) => {
    if (reportMode === 'onlyOnBlur') return false
    if (numberText === '') return canBeEmpty
    const number = Number(numberText)
    return reportMode !== 'inRange' || moveIntoRange(number) === number
  }

  const finishTyping = () => {
    if (!typedNumber) return
    if (reportMode === 'asTyped') {
      // Replace "1,50" with "1.50".
      const text = normalizeTypedNumber(typedNumber, isMoney) ?? typedNumber.text
      setTypedNumber({ ...typedNumber, text, hasTypedPoint: false })
    } else {
      setTypedNumber(null)
      const number = getCorrectedNumber(typedNumber.text)
      if (number !== toNumber(value)) onChange(toValue(String(number ?? '')))
    }
  }
  const getCorrectedNumber = (text: string): number | null => {
    const previousNumber = toNumber(value)
    if (text === '') {
      if (valueIfEmpty !== undefined) return moveIntoRange(valueIfEmpty)
      return canBeEmpty ? null : previousNumber
    }
    // If the text isn't a number, the previous number replaces it.
    const number = visibleNumber ?? previousNumber
    return number === null ? null : moveIntoRange(number)
  }

  /** Converts "1.50", or an empty text, to the type that `onChange` accepts. */
  const toValue = (numberText: string) => {
    if (props.isTextValue) return numberText
    return numberText === '' ? null : Number(numberText)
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
