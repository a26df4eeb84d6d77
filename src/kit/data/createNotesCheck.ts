import { RequestError } from '../../lib/http.ts'

/**
 * For notes that the service takes whole. Before they are written, `check(latest, typed, begun)` shows
 * what a colleague has written since they were begun; the next press writes over that.
 */
export function createNotesCheck() {
  /** A colleague's that were shown, and the user's own: after a lost answer they may be there. */
  let seen = { begun: '', notes: [] as string[] }
  return (latest: string, typed: string, begun: string): void => {
    // Once they are saved, whoever puts the old ones back does so on purpose.
    if (seen.begun !== begun) seen = { begun, notes: [] }
    const isNews = ![begun, typed, ...seen.notes].some((notes) => plain(notes) === plain(latest))
    seen.notes.push(latest, typed)
    if (isNews)
      throw new RequestError(
        latest
          ? `Someone changed these notes while you were writing. Save again to replace them with yours. They now say: “${latest}”`
          : 'Someone cleared these notes while you were writing. Save again to keep yours.',
        'refused',
        409,
      )
  }
}

/** The service may keep them without the blanks around them, and with other line ends. */
const plain = (notes: string) => notes.trim().replaceAll('\r\n', '\n')
