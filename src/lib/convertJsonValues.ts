/** The fields of a JSON object whose content hasn't been checked. */
export type Fields = Record<string, unknown>

export const isObjectWithFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** Returns the value if it is an object, and otherwise an empty object. */
export const toObjectOrEmpty = (value: unknown): Fields => (isObjectWithFields(value) ? value : {})

export const toArrayOrEmpty = <Item>(value: unknown): Item[] => (Array.isArray(value) ? value : [])

/** Returns a list of objects, whatever the value is. Invalid items become empty objects. */
export const toObjectList = (value: unknown): Fields[] => toArrayOrEmpty(value).map(toObjectOrEmpty)

/**
 * Converts a value to text. Text is returned unchanged, and anything but text and numbers becomes
 * an empty text.
 */
export const toTextOrEmpty = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : ''

/**
 * Returns a numeric id as a number, or null if the value is a text id. "12" becomes 12, but "012"
 * and "1e3" are text ids.
 */
export function parseNumericId(value: unknown): number | null {
  const text = toTextOrEmpty(value)
  const id = Number(text)
  return Number.isSafeInteger(id) && id > 0 && String(id) === text ? id : null
}

/**
 * Parses JSON, and returns null if it is invalid. Values other than text are returned unchanged.
 */
export function parseJsonIfText(value: unknown): unknown {
  if (typeof value !== 'string') return value
  try {
    return JSON.parse(value)
  } catch {
    return null
  }
}

export function parseJsonObjectOrNull(json: string): Fields | null {
  const value = parseJsonIfText(json)
  return isObjectWithFields(value) ? value : null
}
