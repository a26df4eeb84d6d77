import { setUpDriveAccess } from '../../../files/index.ts'
import type { Step } from '../steps.ts'

/**
 * Prepares the connection to Google Drive, which isn't needed until the user chooses a file there.
 */
export const offerDrive: Step = setUpDriveAccess
