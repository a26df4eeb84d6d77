import { RequestError } from '../../lib/http.ts'

/**
 * Creates a check that keeps users from overwriting each other's notes by accident. Call
 * `check(latest, typed, original)` before saving: if a colleague has changed the notes since the
 * user began, it throws an error that shows the new notes. Saving again overwrites them.
 */
export function createNotesConflictCheck() {
  /**
   * Notes that don't count as a conflict: those of a colleague that were already shown, and the
   * user's own, which may have been saved even if the response was lost.
   */
  let acceptedNotes = { original: '', notes: [] as string[] }
  return (latest: string, typed: string, original: string): void => {
    // Forget the accepted notes after each successful save, which changes `original`. If they
    // appear again later, a colleague has restored them, and this is a new conflict.
    if (acceptedNotes.original !== original) acceptedNotes = { original, notes: [] }
    const isConflict = ![original, typed, ...acceptedNotes.notes].some(
      (notes) => normalizeNotes(notes) === normalizeNotes(latest),
    )
    acceptedNotes.notes.push(latest, typed)
    if (isConflict)
      throw new RequestError(
        latest
          ? `Someone edited these notes while you were writing. Save again to replace their version with yours. Their version: “${latest}”`
          : 'Someone cleared these notes while you were writing. Save again to keep your version.',
        'refused',
        409,
      )
  }
}

/** Ignores spaces at both ends and the kind of line breaks, because the service may change them. */
const normalizeNotes = (notes: string) => notes.trim().replaceAll('\r\n', '\n')
