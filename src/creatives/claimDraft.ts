const owners = new Map<string, object>()

/**
 * Makes a new keeper of a stored draft and answers whether it still is the one. Work that outlives its
 * panel may end when the next panel keeps other words there.
 */
export function claimDraft(key: string): () => boolean {
  const owner = {}
  owners.set(key, owner)
  return () => owners.get(key) === owner
}
