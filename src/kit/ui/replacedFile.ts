import { announce } from '../../lib/events.ts'
import { alertUser } from '../page/ask.ts'

/**
 * Whether an `import()` has failed because a release has replaced the file. `scripts/preload.js`
 * detects this.
 */
export const isReplaced = (failure: unknown) =>
  failure instanceof Error && failure.name === 'ReplacedFile'

/** Tells the user that something can't open because its code couldn't be loaded. */
export function tellOfMissingCode(failure: unknown): void {
  if (isReplaced(failure)) announce('quorvin:updated')
  else alertUser('This could not be loaded. Check your connection, then try again.')
}
