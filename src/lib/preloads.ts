const usedAddresses = new Set<string>()

/**
 * Options for requesting an address that the page has preloaded with a `<link>`. Browsers only use
 * the preloaded response if the request has the same options as the `<link>`, and no headers.
 */
const PRELOAD_REQUEST_OPTIONS = { mode: 'no-cors', credentials: 'include' } as const

/**
 * Returns options for a request that the page's `<head>` has already preloaded, or null. A
 * preloaded response can only be used once.
 */
export function claimPreloadRequestOptions(address: string): RequestInit | null {
  const isPreloaded = globalThis.document?.querySelector?.(`link[as="fetch"][href="${address}"]`)
  if (!isPreloaded || usedAddresses.has(address)) return null
  usedAddresses.add(address)
  return PRELOAD_REQUEST_OPTIONS
}
