/**
 * Texts such as "null" that the phone assistant and connected services send if they don't know a
 * person's name.
 */
const PLACEHOLDERS = new Set([
  'null',
  '(null)',
  'undefined',
  'unknown',
  'unknown caller',
  'anonymous',
  'not available',
  'n/a',
  'none',
])

/**
 * Joins the parts of a person's name: `joinNames('Joan', null, 'Milton')` is "Joan Milton". Empty
 * if no part contains a name.
 */
export const joinNames = (...parts: readonly unknown[]): string =>
  parts
    .flatMap((part) => (typeof part === 'string' ? part.trim() : []))
    .filter((part) => part && !PLACEHOLDERS.has(part.toLowerCase()))
    .join(' ')

export const displayNameOrNotAvailable = (...parts: readonly unknown[]): string =>
  joinNames(...parts) || 'Not Available'
