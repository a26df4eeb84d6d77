import { offerDriveAccess } from '../../../files/index.ts'
import type { Step } from '../steps.ts'

/** Not needed until the user chooses a file from Drive, long after the start. */
export const offerDrive: Step = offerDriveAccess
