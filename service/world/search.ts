/** Returns whether one of these texts contains the search term of a request (`?search=…`). */
export function matchesSearch(
  query: URLSearchParams,
  ...texts: (string | null | undefined)[]
): boolean {
  const words = (query.get('search') ?? '').trim().toLowerCase()
  // Only compare the digits of phone numbers, because they can be written in many ways.
  const number = /^[\d\s()+./-]+$/.test(words) ? getDigits(words) : ''
  return (
    words === '' ||
    texts.some(
      (text) =>
        text?.toLowerCase().includes(words) ||
        (number.length >= 7 && getDigits(text ?? '').includes(number)),
    )
  )
}

const getDigits = (text: string) => text.replaceAll(/\D/g, '')

/**
 * Returns whether a value matches a filter in the URL of a request, such as `?stage=won`. Without a
 * filter, or with "all", every value matches.
 */
export const matchesFilter = (query: URLSearchParams, filter: string, value: unknown): boolean =>
  ['', 'all', String(value)].includes(query.get(filter) ?? '')
