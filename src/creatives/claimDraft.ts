const owners = new Map<string, object>()

/**
 * Claims the stored draft with this key. Returns a function that checks whether this is still the
 * latest claim. Work that continues after its panel was closed must not overwrite the draft of a
 * panel that was opened later.
 */
export function claimDraft(key: string): () => boolean {
  const owner = {}
  owners.set(key, owner)
  return () => owners.get(key) === owner
}
