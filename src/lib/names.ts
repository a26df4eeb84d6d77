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
 * Joins the parts of a person's name: `joinNameParts('Joan', null, 'Milton')` is "Joan Milton".
 * Empty if no part contains a name.
 */
export const joinNameParts = (...parts: readonly unknown[]): string =>
  parts
    .flatMap((part) => (typeof part === 'string' ? part.trim() : []))
    .filter((part) => part && !PLACEHOLDERS.has(part.toLowerCase()))
    .join(' ')

export const displayNameOrNotAvailable = (...parts: readonly unknown[]): string =>
  joinNameParts(...parts) || 'Not Available'
