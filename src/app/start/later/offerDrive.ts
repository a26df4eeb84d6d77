import { offerDriveAccess } from '../../../files/index.ts'
import type { Step } from '../steps.ts'

/** Files are chosen there long after the page has come. */
export const offerDrive: Step = offerDriveAccess
