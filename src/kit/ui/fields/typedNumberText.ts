import { extractNumberText, normalizeMoneyText, normalizeNumberText } from '../../../lib/numbers.ts'

/**
 * Text in a number field. On a system with a decimal comma, "1.250" can mean two amounts of money:
 *
 *     the user types "1.250"                                      1250
 *     the field displays "1.25", and the user adds a zero         1.25
 */
export interface TypedNumberText {
  text: string
  /** Whether the user has typed a point, which may separate thousands. */
  hasTypedPoint: boolean
}

/** `insertedText` is the part of the input that was typed last, if the browser reports it. */
export function readNumberInput(
  input: string,
  insertedText: string | null,
  previous: TypedNumberText | null,
): TypedNumberText {
  const isPointTyped = /[.．٫]/.test(insertedText ?? '')
  return {
    text: extractNumberText(input),
    hasTypedPoint: isPointTyped || (previous?.hasTypedPoint ?? false),
  }
}

/** Returns the number with a decimal point, such as "1.50" for "1,50", or null if it's invalid. */
export const normalizeTypedNumber = (
  { text, hasTypedPoint }: TypedNumberText,
  isMoney: boolean,
): string | null =>
  isMoney && hasTypedPoint ? normalizeMoneyText(text) : normalizeNumberText(text)
