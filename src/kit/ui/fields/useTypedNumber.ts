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
interface TypedNumber extends ParsedInput {
  /**
   * The field's value right after this text was typed, whether or not the number was reported. If
   * the current value differs, it was changed elsewhere, and the text is outdated.
   */
  valueAfterTyping: number | string | null
}

interface ParsedInput {
  text: string
  /** The number in the text with a decimal point, such as "1.50", or null if there is none. */
  normalizedText: string | null
  /**
   * Whether the point in the text was inserted by the field, for example after an arrow key. It is
   * then always a decimal point. A point that the user has typed can also separate thousands.
   */
  hasGeneratedPoint: boolean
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
  const canBeEmpty = props.isTextValue || (!props.required && props.valueIfEmpty === undefined)
  const moveIntoRange = (number: number) => Math.max(Number(min), Math.min(Number(max), number))

  const [lastTypedNumber, setTypedNumber] = useState<TypedNumber | null>(null)
  const isTextOutdated = lastTypedNumber?.valueAfterTyping !== value
  const typedNumber = isTextOutdated ? null : lastTypedNumber
  /** The number that the user sees, or null if the field is empty or its text is invalid. */
  const visibleNumber = toNumber(typedNumber ? typedNumber.normalizedText : value)
  const isIncomplete = visibleNumber === null && Boolean(typedNumber?.text)

  const storeInput = (input: ParsedInput) => {
    const { normalizedText } = input
    const isReported = isReportedWhileTyping(input)
    if (isReported) reportNumber(normalizedText)
    const reportedValue = props.isTextValue ? (normalizedText ?? '') : toNumber(normalizedText)
    setTypedNumber({ ...input, valueAfterTyping: isReported ? reportedValue : value })
  }
  const isReportedWhileTyping = ({ text, normalizedText }: ParsedInput) => {
    if (reportsOnBlur) return false
    if (normalizedText === null) return text === '' && canBeEmpty
    const number = Number(normalizedText)
    return !checksRangeOnBlur || moveIntoRange(number) === number
  }

  const finishTyping = () => {
    if (!typedNumber) return
    const isCorrected = reportsOnBlur || checksRangeOnBlur || valueIfEmpty !== undefined
    if (isCorrected) reportCorrectedNumber(typedNumber.text)
    else tidyText(typedNumber)
  }
  const reportCorrectedNumber = (text: string) => {
    setTypedNumber(null)
    const previousNumber = toNumber(value)
    // Invalid text is replaced by the previous number.
    const number = visibleNumber ?? (text === '' ? (valueIfEmpty ?? null) : previousNumber)
    const numberInRange = number === null ? null : moveIntoRange(number)
    if (numberInRange !== previousNumber)
      reportNumber(numberInRange === null ? null : String(numberInRange))
  }
  /** Replaces "1,50" with "1.50". */
  const tidyText = (typed: TypedNumber) =>
    setTypedNumber({ ...typed, text: typed.normalizedText ?? typed.text, hasGeneratedPoint: true })

  const reportNumber = (normalizedText: string | null) => {
    if (props.isTextValue) props.onChange(normalizedText ?? '')
    else if (normalizedText !== null) props.onChange(Number(normalizedText))
    else if (canBeEmpty) props.onChange(null)
  }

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
      storeInput(parseInput(input, insertedText, typedNumber, isMoney)),
    /** Call this when the user leaves the field or presses Enter. */
    finishTyping,
    changeByStep(direction: 1 | -1) {
      const nextNumber = moveIntoRange((visibleNumber ?? 0) + direction * (Number(step) || 1))
      // Round the result, because 0.1 + 0.2 is 0.30000000000000004.
      const text = String(Number(nextNumber.toFixed(6)))
      storeInput({ text, normalizedText: text, hasGeneratedPoint: true })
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
): ParsedInput {
  const text = extractNumberText(input)
  const isPointTyped = /[.．٫]/.test(insertedText ?? '')
  const hasGeneratedPoint = !isPointTyped && (previous?.hasGeneratedPoint ?? true)
  const normalizedText =
    isMoney && !hasGeneratedPoint ? normalizeMoneyText(text) : normalizeNumberText(text)
  return { text, normalizedText, hasGeneratedPoint }
}

const toNumber = (value: number | string | null) =>
  typeof value === 'string' ? parseNumber(value) : value
