/** Readers for answers whose fields may be missing or of another kind: they never throw. */

export type Fields = Readonly<Record<string, unknown>>

export const fieldsOf = (value: unknown): Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value) ? (value as Fields) : {}

export const listOf = <Item>(value: unknown, read: (item: unknown) => Item): Item[] =>
  Array.isArray(value) ? value.map(read) : []

/** Numbers and nested values become texts too, so that nothing that was found is lost. */
export function textOf(value: unknown): string {
  if (typeof value === 'string') return value
  if (value === null || value === undefined) return ''
  if (Array.isArray(value)) return value.map(textOf).filter(Boolean).join(', ')
  if (typeof value !== 'object') return JSON.stringify(value)
  return Object.entries(value)
    .map(([name, part]) => `${name.replaceAll('_', ' ')}: ${textOf(part)}`)
    .join(', ')
}

export const textsOf = (value: unknown): string[] => listOf(value, textOf).filter(Boolean)

export function numberOf(value: unknown): number | null {
  const isNumber = typeof value === 'number' || (typeof value === 'string' && value.trim() !== '')
  return isNumber && Number.isFinite(Number(value)) ? Number(value) : null
}

export const flagOf = (value: unknown): boolean => value === true || value === 1 || value === '1'

export function parseJsonOrNull(value: unknown): unknown {
  if (typeof value !== 'string') return value ?? null
  try {
    return JSON.parse(value)
  } catch {
    return null
  }
}
