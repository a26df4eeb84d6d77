import type { NumberInputProps } from './numberInputProps.ts'

type Limits = Pick<NumberInputProps, 'min' | 'max' | 'step'>

/** Returns the browser's own message for a number outside of the limits, in the user's language. */
export function getNumberLimitMessage(number: number | null, limits: Limits): string {
  const input = document.createElement('input')
  input.type = 'number'
  for (const [name, limit] of Object.entries(limits)) input.setAttribute(name, String(limit))
  input.value = String(number ?? '')
  return input.validationMessage
}
