import { watchPrinting } from '../../../kit/ui/print/watchPrinting.ts'
import type { Step } from '../steps.ts'

/** Makes the browser print only what is in front: a dialog, a panel or the conversation. */
export const printPages: Step = watchPrinting
