import { announce } from '../../lib/events.ts'
import { alertUser } from '../page/ask.ts'

/** A release has taken the place of what an `import()` asked for, as `scripts/preload.js` found out. */
export const isReplaced = (failure: unknown) =>
  failure instanceof Error && failure.name === 'ReplacedFile'

/** What was pressed can't begin, since its code didn't come. */
export function tellOfMissingCode(failure: unknown): void {
  if (isReplaced(failure)) announce('quorvin:updated')
  else alertUser('This could not be loaded. Check your connection, then try again.')
}
