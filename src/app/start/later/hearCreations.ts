import { listenForResults } from '../../../creatives/index.ts'
import type { Step } from '../steps.ts'

/** Designs and videos that the assistant makes are remembered for the studio, open or not. */
export const hearCreations: Step = listenForResults
