const owners = new Map<string, object>()

/**
 * Makes the caller the owner of the stored draft with this key. Returns a function that checks
 * whether it still is. Work that continues after its panel was closed uses this to avoid
 * overwriting the draft of a panel that was opened later.
 */
export function claimDraftOwnership(key: string): () => boolean {
  const owner = {}
  owners.set(key, owner)
  return () => owners.get(key) === owner
}
