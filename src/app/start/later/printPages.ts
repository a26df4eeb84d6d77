import { followPrinting } from '../../../kit/ui/print/followPrinting.ts'
import type { Step } from '../steps.ts'

/** Ctrl+P prints what lies in front. */
export const printPages: Step = followPrinting
