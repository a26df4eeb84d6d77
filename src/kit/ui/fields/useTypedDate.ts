import { useState, type KeyboardEvent } from 'react'
import { flushSync } from 'react-dom'
import { expandTwoDigitYear } from './twoDigitYear.ts'
import { parseTypedDate, type TimeType } from './typedDate.ts'
import { formatUntypedDateParts } from './untypedDateParts.ts'
import { useNativeKeystrokes, type TypingContext } from './useNativeKeystrokes.ts'

export interface DateValueProps {
  type: TimeType
  /**
   * Reports a date only when the field loses the focus or Enter is pressed. An invalid date is
   * replaced by the previous one.
   */
  reportsOnBlur?: boolean | undefined
  /**
   * For the end of a period: its start, which decides between AM and PM. If it starts at 3:00 PM,
   * "8:00" is read as 8:00 PM.
   */
  periodStart?: string | undefined
  value: string
  onChange: (value: string) => void
}

/** Text that the user has typed, such as "1/5/27". It isn't reformatted. */
interface TypedDate {
  text: string
  /** The parts that are added to the typed text: "2026" to "1/5", and "PM" to "2:30". */
  untypedParts: string
  /** The value for the typed text: an empty string if it was cleared, null if it's incomplete. */
  date: string | null
  /** What was known when the user began to type this text. */
  context: TypingContext
  /**
   * Whether the field has lost the focus with an incomplete date. Any new value then replaces the
   * text.
   */
  wasLeftIncomplete: boolean
}

/**
 * Holds what the user types into a `DateInput`, and reports the date. The field has two modes:
 *
 *     native field     `typedDate` is null       it displays `nativeValue`
 *     text field       `typedDate` is set        it displays `typedDate.text`
 *
 * The first slash or colon turns it into a text field. What happens when the user leaves this text
 * field depends on its text:
 *
 *                      by default                     with `reportsOnBlur`
 *     a date           native field                   native field, and reports the date
 *     empty            native field                   native field with the previous date
 *     incomplete       the text stays, and reports    native field with the previous date
 *                      an empty value
 *
 * By default, dates are already reported while the user is typing.
 */
export function useTypedDate(props: DateValueProps) {
  const { type, reportsOnBlur, periodStart } = props
  const [typedDate, setTypedDate] = useState<TypedDate | null>(null)
  const { nativeValue, handleDateEntered, reportFinalDate } = useDateReports(props)
  // The value was set elsewhere, so it replaces the incomplete text.
  if (typedDate?.wasLeftIncomplete && nativeValue) setTypedDate(null)
  /** The date that the user sees, or null if it is incomplete. */
  const visibleDate = typedDate ? typedDate.date : nativeValue

  const handleTextTyped = (text: string, context: TypingContext) => {
    const { previousValue, partOrder } = context
    const date = text && parseTypedDate(text, previousValue, type, partOrder, periodStart)
    const untypedParts = formatUntypedDateParts(text, date, type, partOrder)
    setTypedDate({ text, untypedParts, date, context, wasLeftIncomplete: false })
    if (date !== null) handleDateEntered(date)
  }
  const nativeKeystrokes = useNativeKeystrokes({ type, value: nativeValue }, handleTextTyped)

  /**
   * If the user has only typed a date so far, adds a space, so that they can type the time next.
   * Returns whether a space was added.
   */
  const addSpaceAfterTypedDate = () => {
    if (!typedDate || type !== 'datetime-local' || /^$|\s/.test(typedDate.text)) return false
    handleTextTyped(`${typedDate.text} `, typedDate.context)
    return true
  }

  /** Called when the user leaves the field or presses Enter. */
  const finishTyping = () => {
    nativeKeystrokes.clear()
    const isIncomplete = visibleDate === null
    // Keep an incomplete text, so that the user can complete it. With `reportsOnBlur`, the previous
    // date replaces it.
    const keepsText = isIncomplete && !reportsOnBlur
    setTypedDate(keepsText && typedDate ? { ...typedDate, wasLeftIncomplete: true } : null)
    reportFinalDate(isIncomplete ? '' : expandTwoDigitYear(visibleDate))
  }

  /** Enter submits the form, so this reports the date first. */
  const handleEnterInTextField = (field: HTMLInputElement) => {
    const isIncomplete = visibleDate === null
    // The `blur` event calls `finishTyping`. With `reportsOnBlur`, this would replace an incomplete
    // text, so let the user complete it.
    const isReplacedOnBlur = isIncomplete && reportsOnBlur
    if (!isReplacedOnBlur) blurAndRefocusField(field)
    // Show what is missing, because the submit button may be disabled until the date is complete.
    if (isIncomplete) field.reportValidity()
  }
  const handleKeyDownInTextField = (event: KeyboardEvent<HTMLInputElement>) => {
    const { key, shiftKey, currentTarget } = event
    if (key === 'Enter') handleEnterInTextField(currentTarget)
    if (key === 'Tab' && !shiftKey && addSpaceAfterTypedDate()) event.preventDefault()
  }
  const handleKeyDownInNativeField = (event: KeyboardEvent<HTMLInputElement>) => {
    if (event.key === 'Enter' && !event.currentTarget.validity.badInput) finishTyping()
    nativeKeystrokes.handleKeyDown(event)
  }

  return {
    nativeValue,
    typedDate,
    handleChange: (text: string) =>
      typedDate ? handleTextTyped(text, typedDate.context) : handleDateEntered(text),
    handlePointerDown() {
      nativeKeystrokes.handlePointerDown()
      // A click to the right of a typed date is meant for the time.
      addSpaceAfterTypedDate()
    },
    /** The user may now correct an incomplete date, so a new value must not replace the text. */
    handleFocus() {
      if (typedDate) setTypedDate({ ...typedDate, wasLeftIncomplete: false })
    },
    handleBlur: finishTyping,
    handleKeyDown: typedDate ? handleKeyDownInTextField : handleKeyDownInNativeField,
  }
}

/**
 * Reports the dates that the user enters: immediately or, with `reportsOnBlur`, only the final one.
 */
function useDateReports({ reportsOnBlur, value, onChange }: DateValueProps) {
  /** With `reportsOnBlur`, the date that was entered since the field got the focus. */
  const [unreportedDate, setUnreportedDate] = useState<string | null>(null)
  return {
    nativeValue: unreportedDate ?? value,
    handleDateEntered(date: string) {
      if (reportsOnBlur) setUnreportedDate(date)
      else if (date !== value) onChange(date)
    },
    /** `date` is empty if the text is empty or incomplete. */
    reportFinalDate(date: string) {
      setUnreportedDate(null)
      const keepsPreviousDate = reportsOnBlur && date === ''
      // Save what the user sees, even if the value has changed elsewhere since.
      if (date !== value && !keepsPreviousDate) onChange(date)
    },
  }
}

/**
 * Moves the focus away and back, which turns the text field into a native date field. If the field
 * kept the focus during this change, Chrome would ignore all keys in it.
 */
function blurAndRefocusField(field: HTMLInputElement): void {
  flushSync(() => field.blur())
  field.focus()
}
