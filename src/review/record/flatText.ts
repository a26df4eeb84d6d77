import { listOf } from '../../lib/read.ts'

/** One line of text for whatever the assistant answered, which may be lists or records where a text was asked for. */
export function flatText(value: unknown): string {
  if (typeof value === 'string') return value
  if (value === null || value === undefined) return ''
  if (Array.isArray(value)) return value.map(flatText).filter(Boolean).join(', ')
  if (typeof value !== 'object') return JSON.stringify(value)
  return Object.entries(value)
    .map(([name, part]) => `${name.replaceAll('_', ' ')}: ${flatText(part)}`)
    .join(', ')
}

export const flatTexts = (value: unknown): string[] => listOf(value).map(flatText).filter(Boolean)
