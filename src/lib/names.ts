/** What the phone assistant and connected services write where they know no name. */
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

/** `joinNames('Joan', null, 'Milton')` is "Joan Milton"; empty when no part names anybody. */
export const joinNames = (...parts: readonly unknown[]): string =>
  parts
    .flatMap((part) => (typeof part === 'string' ? part.trim() : []))
    .filter((part) => part && !PLACEHOLDERS.has(part.toLowerCase()))
    .join(' ')

export const displayNameOrNotAvailable = (...parts: readonly unknown[]): string =>
  joinNames(...parts) || 'Not Available'
