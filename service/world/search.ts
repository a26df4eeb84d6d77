/** Returns whether one of these texts contains the search term of a request (`?search=…`). */
export function matchesSearch(
  query: URLSearchParams,
  ...texts: (string | null | undefined)[]
): boolean {
  const searchText = (query.get('search') ?? '').trim().toLowerCase()
  // Only compare the digits of phone numbers, because they can be written in many ways.
  const number = /^[\d\s()+./-]+$/.test(searchText) ? getDigits(searchText) : ''
  return (
    searchText === '' ||
    texts.some(
      (text) =>
        text?.toLowerCase().includes(searchText) ||
        (number.length >= 7 && getDigits(text ?? '').includes(number)),
    )
  )
}

const getDigits = (text: string) => text.replaceAll(/\D/g, '')

/**
 * Returns whether a value matches a filter in the URL of a request, such as `?stage=won`. Without a
 * filter, or with "all", every value matches.
 */
export const matchesFilter = (
  query: URLSearchParams,
  filterName: string,
  value: unknown,
): boolean => ['', 'all', String(value)].includes(query.get(filterName) ?? '')
