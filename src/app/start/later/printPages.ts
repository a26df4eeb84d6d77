import { enableFullContentPrinting } from '../../../kit/ui/print/enableFullContentPrinting.ts'
import type { Step } from '../steps.ts'

/** Makes the browser print only what is in front: a dialog, a panel or the conversation. */
export const printPages: Step = enableFullContentPrinting
