const taken = new Set<string>()

/**
 * Browsers only use a preloaded response for a request with the same options as the `<link>`, and
 * without headers.
 */
const LIKE_THE_LINK = { mode: 'no-cors', credentials: 'include' } as const

/**
 * Returns options for a request that the page's `<head>` has already preloaded, or null. A
 * preloaded response can only be used once.
 */
export function claimPreload(address: string): RequestInit | null {
  const isHinted = globalThis.document?.querySelector?.(`link[as="fetch"][href="${address}"]`)
  if (!isHinted || taken.has(address)) return null
  taken.add(address)
  return LIKE_THE_LINK
}
