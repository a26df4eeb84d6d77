import { RequestError } from '../../lib/http.ts'

/**
 * For notes that the service takes whole. Before they are written, `check(latest, typed, begun)` shows
 * what a colleague has written since they were begun; the next press writes over that.
 */
export function createNotesCheck() {
  /** A colleague's that were shown, or the user's own: after a lost answer they may be there. */
  let seen: string | null = null
  return (latest: string, typed: string, begun: string): void => {
    // The service may keep them without the blanks around them.
    const isNews = ![begun, typed, seen].some((known) => known?.trim() === latest.trim())
    seen = isNews ? latest : typed
    if (isNews)
      throw new RequestError(
        latest
          ? `These notes were changed meanwhile. Save again to put yours in their place: “${latest}”`
          : 'These notes were cleared meanwhile. Save again to keep yours.',
        'refused',
        409,
      )
  }
}
