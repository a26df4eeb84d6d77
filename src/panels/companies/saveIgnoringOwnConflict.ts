import { isConflictError } from '../../lib/http.ts'

/**
 * Saves a company's data. If the response to an earlier save was lost, saving again conflicts with
 * the version that the user has already saved. In that case, returns this version instead of
 * failing.
 */
export async function saveIgnoringOwnConflict<Saved>({
  save,
  loadLatest,
  isOwnVersion,
}: {
  save: () => Promise<Saved>
  loadLatest: () => Promise<Saved>
  /** Returns whether the latest version is the one that the user wants to save. */
  isOwnVersion: (latest: Saved) => boolean
}): Promise<Saved> {
  try {
    return await save()
  } catch (failure) {
    if (!isConflictError(failure)) throw failure
    const latest = await loadLatest().catch(() => null)
    if (latest && isOwnVersion(latest)) return latest
    throw failure
  }
}
