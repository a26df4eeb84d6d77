/** Whether what a list is searched for (`?search=…`) stands in one of these texts. */
export function isFound(query: URLSearchParams, ...texts: (string | null | undefined)[]): boolean {
  const words = (query.get('search') ?? '').trim().toLowerCase()
  return words === '' || texts.some((text) => text?.toLowerCase().includes(words))
}
