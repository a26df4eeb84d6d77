import { listenForNewCreatives } from '../../../creatives/index.ts'
import type { Step } from '../steps.ts'

/** Remembers designs and videos that the assistant creates, even if the studio isn't open. */
export const trackCreations: Step = listenForNewCreatives
