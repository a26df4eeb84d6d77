/** Readers for what the service sends: they take anything and never throw. */

export type Fields = Record<string, unknown>

export const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** What is no record counts as an empty one. */
export const fieldsOf = (value: unknown): Fields => (isFields(value) ? value : {})

export const listOf = <Item>(value: unknown): Item[] => (Array.isArray(value) ? value : [])

/** A list of records, whatever is missing or strange in it. */
export const recordsOf = (value: unknown): Fields[] => listOf(value).map(fieldsOf)

export const textOf = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : ''

export const idOf = (value: unknown): number | null => {
  const id = typeof value === 'string' || typeof value === 'number' ? Number(value) : 0
  return Number.isSafeInteger(id) && id > 0 ? id : null
}

export function parseFields(json: string): Fields | null {
  try {
    const value: unknown = JSON.parse(json)
    return isFields(value) ? value : null
  } catch {
    return null
  }
}
