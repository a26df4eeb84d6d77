import { useRef, type InputEvent } from 'react'
import { withPoint } from '../../../lib/money.ts'

/**
 * For a field of numbers with decimals. Browsers drop commas where the page is in English: "84,50"
 * would be 8450.
 */
export function useCommas() {
  /** What was written with a comma, until it is clear what that means. */
  const written = useRef('')
  return {
    /** Before each input. */
    hear({ data, currentTarget }: InputEvent<HTMLInputElement>) {
      const part = data.replaceAll(/[^\d.,-]/g, '')
      if (part.includes(',')) written.current = part === ',' ? currentTarget.value + part : part
    },
    /** After it: what the field should show, and the number that this is. */
    read(input: HTMLInputElement): { text: string; number: number | null } {
      const text = withComma(input.value, written.current)
      // What has three digits behind it was one of thousands.
      if (!text?.includes('.')) written.current = ''
      return text === null
        ? { text: input.value, number: numberIn(input) }
        : { text, number: Number(text) }
    },
    /** When the field is left. */
    forget() {
      written.current = ''
    },
  }
}

export const numberIn = ({ valueAsNumber }: HTMLInputElement) =>
  Number.isNaN(valueAsNumber) ? null : valueAsNumber

/**
 * `written` ends with the comma that was typed, or is all that was pasted. Null where the field holds
 * something else by now.
 */
function withComma(text: string, written: string): string | null {
  const kept = written.replaceAll(',', '')
  if (!written || !text.startsWith(kept)) return null
  const since = text.slice(kept.length)
  if (!written.endsWith(',')) return since ? null : withPoint(written)
  const [, digits] = /^\.?(\d{1,3})$/.exec(since) ?? []
  return digits ? withPoint(written + digits) : null
}
