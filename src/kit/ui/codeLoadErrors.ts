import { emitAppEvent } from '../../lib/events.ts'
import { alertUser } from '../page/browserDialogs.ts'

/**
 * Whether an `import()` has failed because a release has replaced the file. `scripts/preload.js`
 * detects this.
 */
export const isOutdatedCodeFileError = (failure: unknown) =>
  failure instanceof Error && failure.name === 'ReplacedFile'

/** Tells the user that something can't open because its code couldn't be loaded. */
export function alertCodeLoadErrorOrUpdate(failure: unknown): void {
  if (isOutdatedCodeFileError(failure)) emitAppEvent('quorvin:updated')
  else alertUser('This could not be loaded. Check your connection and try again.')
}
