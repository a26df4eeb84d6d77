const taken = new Set<string>()

/**
 * Whether the page's head has asked for this address already, for the first one who wants to know.
 * Only a request without headers of its own gets that answer.
 */
export function claimPreload(address: string): boolean {
  const isHinted = globalThis.document?.querySelector?.(`link[as="fetch"][href="${address}"]`)
  if (!isHinted || taken.has(address)) return false
  taken.add(address)
  return true
}
