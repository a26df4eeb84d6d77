import { useRef, type KeyboardEvent } from 'react'
import { getNativeDatePartOrder } from './getNativeDatePartOrder.ts'
import { getDateTextAfterKeyPress } from './nativeDateField.ts'
import { getKeystrokesAfterKeyPress, NO_KEYSTROKES } from './nativeKeystrokes.ts'
import type { DatePartOrder, TimeType } from './typedDate.ts'

/** What was known when the user began to type a text. */
export interface TypingContext {
  /** The field's value before the user typed the text. */
  previousValue: string
  partOrder: DatePartOrder
}

/**
 * Remembers what the user has typed into the native field. Calls `onTextTyped` if a text field has to
 * replace the native field, with the initial text of the text field.
 */
export function useNativeKeystrokes(
  { type, value }: { type: TimeType; value: string },
  onTextTyped: (text: string, context: TypingContext) => void,
) {
  const latestKeystrokes = useRef(NO_KEYSTROKES)
  return {
    handleKeyDown(event: KeyboardEvent<HTMLInputElement>) {
      const keystrokes = getKeystrokesAfterKeyPress(latestKeystrokes.current, event, value)
      latestKeystrokes.current = keystrokes
      const partOrder = getNativeDatePartOrder()
      if (!partOrder) return
      const text = getDateTextAfterKeyPress(event.key, keystrokes, { type, value, partOrder })
      if (!text) return
      event.preventDefault()
      onTextTyped(text, { previousValue: keystrokes.previousValue, partOrder })
    },
    /** The click may select another part of the date, so the next digits belong to that part. */
    handlePointerDown() {
      const { previousValue } = latestKeystrokes.current
      latestKeystrokes.current = { ...NO_KEYSTROKES, previousValue }
    },
    clear() {
      latestKeystrokes.current = NO_KEYSTROKES
    },
  }
}
