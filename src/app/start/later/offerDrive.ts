import { setUpDriveAccess } from '../../../files/index.ts'
import type { Step } from '../steps.ts'

/**
 * Prepares choosing files from Google Drive. This isn't urgent, so it happens after the page has
 * loaded.
 */
export const offerDrive: Step = setUpDriveAccess
