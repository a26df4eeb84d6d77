const owners = new Map<string, object>()

/**
 * Claims the stored draft with this key. The returned function tells whether the claim is still the
 * latest one: work that outlives its panel must not overwrite the draft of the next panel.
 */
export function claimDraft(key: string): () => boolean {
  const owner = {}
  owners.set(key, owner)
  return () => owners.get(key) === owner
}
