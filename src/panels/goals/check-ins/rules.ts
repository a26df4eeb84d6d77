import type { Checks } from '../../../kit/data/index.ts'
import { parseTimeFromService } from '../../../lib/time.ts'
import type { CheckInSettings } from '../records.ts'

/**
 * Validation rules for check-in settings: scheduled check-ins require a time and at least one
 * delivery method.
 */
export const CHECK_IN_RULES: Checks<CheckInSettings> = {
  next_check_at: (time, { mode }) =>
    mode === 'scheduled' &&
    parseTimeFromService(time, { ifNoZone: 'local' }) === null &&
    'Choose the first check-in time.',
  bell: (bell, { mode, email }) =>
    mode === 'scheduled' && !bell && !email && 'Choose at least one delivery method.',
}

const HINT_START = 'Turn on proactive updates'

/**
 * Returns the message after a goal's check-in settings were saved. If the service's message
 * contains a hint to turn on proactive updates, the hint is appended.
 */
export function getCheckInSavedMessage(serviceMessage: string): string {
  const at = serviceMessage.indexOf(HINT_START)
  return `Saved. Support settings updated.${at < 0 ? '' : ` ${serviceMessage.slice(at)}`}`
}
