/** Whether what a list is searched for (`?search=…`) stands in one of these texts. */
export function matchesSearch(
  query: URLSearchParams,
  ...texts: (string | null | undefined)[]
): boolean {
  const words = (query.get('search') ?? '').trim().toLowerCase()
  // People write the same phone number in many ways.
  const number = /^[\d\s()+./-]+$/.test(words) ? digitsOf(words) : ''
  return (
    words === '' ||
    texts.some(
      (text) =>
        text?.toLowerCase().includes(words) ||
        (number.length >= 7 && digitsOf(text ?? '').includes(number)),
    )
  )
}

const digitsOf = (text: string) => text.replaceAll(/\D/g, '')

/** Whether a list's filter (`?stage=won`) lets this value through; none and "all" let any. */
export const matchesFilter = (query: URLSearchParams, filter: string, value: unknown): boolean =>
  ['', 'all', String(value)].includes(query.get(filter) ?? '')
