const keepers = new Map<string, object>()

/**
 * Makes a new keeper of a stored draft and answers whether it still is the one. Work that outlives its
 * panel may end when the next panel keeps other words there.
 */
export function takeDraft(key: string): () => boolean {
  const keeper = {}
  keepers.set(key, keeper)
  return () => keepers.get(key) === keeper
}
