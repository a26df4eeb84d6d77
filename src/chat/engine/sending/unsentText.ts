import { keptText } from '../../../lib/keptText.ts'

/** What the service doesn't have yet, for the case that the page is left before. */
export const unsentText = keptText('quorvin_unsent_text')
