import { toArrayOrEmpty } from '../../lib/read.ts'

/**
 * Converts any value from the assistant to one line of text. It may have answered with lists or
 * objects instead of text.
 */
export function toReadableText(value: unknown): string {
  if (typeof value === 'string') return value
  if (value === null || value === undefined) return ''
  if (Array.isArray(value)) return value.map(toReadableText).filter(Boolean).join(', ')
  if (typeof value !== 'object') return JSON.stringify(value)
  return Object.entries(value)
    .map(([name, part]) => `${name.replaceAll('_', ' ')}: ${toReadableText(part)}`)
    .join(', ')
}

export const toReadableTexts = (value: unknown): string[] =>
  toArrayOrEmpty(value).map(toReadableText).filter(Boolean)
