import { RequestError } from '../../lib/http.ts'

/**
 * For notes that the service takes whole. Before they are written, `check(latest, typed, begun)` shows
 * what a colleague has written since they were begun; the next press writes over that.
 */
export function createNotesCheck() {
  /** After a lost answer they may be there, and are no colleague's. */
  let sent: string | null = null
  return (latest: string, typed: string, begun: string): void => {
    // The service may keep them without the blanks around them.
    if (![begun, typed, sent].some((known) => known?.trim() === latest.trim()))
      throw new RequestError(
        latest
          ? `These notes were changed meanwhile. Save again to put yours in their place: “${latest}”`
          : 'These notes were cleared meanwhile. Save again to keep yours.',
        'refused',
        409,
      )
    sent = typed
  }
}
