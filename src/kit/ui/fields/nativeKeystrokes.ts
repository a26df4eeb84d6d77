/**
 * What the user has typed into a native date or time field. Browsers don't say which part of the
 * field has the focus, nor what an incomplete part contains, so `useNativeKeystrokes` passes each key
 * to `getKeystrokesAfterKeyPress`.
 */
export interface NativeKeystrokes {
  /**
   * The typed digits. A new part begins wherever the user has moved to the next part of the field by
   * key:
   *
   *     key                       parts before    parts after
   *     5                         "1"             "15"
   *     Tab or →                  "1"             "1", ""
   *     Shift+Tab or ←            "1", "5"        ""
   *     Backspace or Delete       "1", "15"       "1", ""
   */
  typedParts: readonly string[]
  /** The field's value before the user typed these digits. */
  previousValue: string
}

const NO_PARTS = ['']
export const NO_KEYSTROKES: NativeKeystrokes = { typedParts: NO_PARTS, previousValue: '' }

export function getKeystrokesAfterKeyPress(
  { typedParts, previousValue }: NativeKeystrokes,
  { key, shiftKey }: { key: string; shiftKey: boolean },
  value: string,
): NativeKeystrokes {
  const lastPart = typedParts.at(-1) ?? ''
  if (/^\d$/.test(key)) {
    // Keep the value from before the first digit, because the field has no value while a part of the
    // date is missing.
    const isFirstDigit = typedParts.every((part) => part === '')
    return {
      typedParts: typedParts.with(-1, lastPart + key),
      previousValue: isFirstDigit ? value || previousValue : previousValue,
    }
  }
  if (/^(Tab|ArrowRight)$/.test(key) && !shiftKey)
    return { typedParts: [...typedParts, ''], previousValue }
  // The user returns to an earlier part, so the next digits don't follow the typed ones.
  if (/^(Tab|ArrowLeft)$/.test(key)) return { typedParts: NO_PARTS, previousValue }
  // Native fields delete the whole part, and not only its last digit.
  if (/^(Backspace|Delete)$/.test(key))
    return { typedParts: typedParts.with(-1, ''), previousValue }
  return { typedParts, previousValue }
}
