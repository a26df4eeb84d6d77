const taken = new Set<string>()

/** A preloaded answer goes only to a request that is made like the link's, and without headers. */
const LIKE_THE_LINK = { mode: 'no-cors', credentials: 'include' } as const

/** How to get what the page's head has asked for already. Only the first one who wants it can. */
export function claimPreload(address: string): RequestInit | null {
  const isHinted = globalThis.document?.querySelector?.(`link[as="fetch"][href="${address}"]`)
  if (!isHinted || taken.has(address)) return null
  taken.add(address)
  return LIKE_THE_LINK
}
