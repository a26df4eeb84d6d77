import { flag, toTextOrEmpty } from '../../lib/read.ts'
import { getServiceTime } from '../../lib/serviceClock.ts'
import { parseTimeFromService } from '../../lib/time.ts'
import type { ProfileFields, ProfileRecord } from './profile.ts'

/**
 * What the user chooses when turning on the Email Assistant. The service only stores the reason's
 * text and the time at which the Email Assistant turns off.
 */
export interface AssistantChoice {
  /** Why the Email Assistant is on: one of `EMAIL_ASSISTANT_REASONS`, "custom", or empty. */
  email_assistant_reason: string
  email_assistant_custom_reason: string
  /** How long the Email Assistant stays on, in minutes. "0" means until the user turns it off. */
  email_assistant_duration: string
}

export const ASSISTANT_CHOICE_FIELDS = [
  'email_assistant_reason',
  'email_assistant_custom_reason',
  'email_assistant_duration',
] as const

export const EMAIL_ASSISTANT_REASONS = [
  'In a meeting',
  'After hours',
  'On vacation',
  'Out sick',
  'Lunch break',
  'In a client session',
  'Traveling',
]

/** Duration without an end. */
const UNLIMITED = '0'
/** Duration that is selected while the Email Assistant is off: 4 hours, in minutes. */
const DEFAULT_DURATION = '240'
const LONGEST_DURATION = '1440'

export const EMAIL_ASSISTANT_DURATIONS = [
  { value: '60', label: '1 hour' },
  { value: '120', label: '2 hours' },
  { value: '180', label: '3 hours' },
  { value: DEFAULT_DURATION, label: '4 hours' },
  { value: '480', label: 'Rest of day (8 hours)' },
  { value: LONGEST_DURATION, label: '24 hours' },
  { value: UNLIMITED, label: 'Until I turn it off' },
]

/** Returns the choices to show for a saved profile. */
export const getAssistantChoice = (profile: ProfileRecord, now: Date): AssistantChoice => ({
  ...getReasonFields(toTextOrEmpty(profile['email_assistant_status'])),
  email_assistant_duration: emailAssistantDurationChoice(profile, now),
})

const getReasonFields = (savedReason: string) =>
  savedReason === '' || EMAIL_ASSISTANT_REASONS.includes(savedReason)
    ? { email_assistant_reason: savedReason, email_assistant_custom_reason: '' }
    : { email_assistant_reason: 'custom', email_assistant_custom_reason: savedReason }

/**
 * Returns the option to select for the Email Assistant's remaining time: the shortest duration that
 * covers it.
 */
export function emailAssistantDurationChoice(profile: ProfileRecord, now: Date): string {
  if (!flag(profile['email_assistant_active'])) return DEFAULT_DURATION
  if (!profile['email_assistant_until']) return UNLIMITED
  const until = parseTimeFromService(profile['email_assistant_until'])
  if (!until) return DEFAULT_DURATION
  // Round down, because `now` can be slightly behind the service's clock. Otherwise, a duration
  // that the user has just chosen would no longer be selected.
  const remainingMinutes = Math.floor((until.getTime() - now.getTime()) / 60_000)
  const limitedDurations = EMAIL_ASSISTANT_DURATIONS.map(({ value }) => Number(value)).filter(
    Boolean,
  )
  return String(limitedDurations.find((minutes) => minutes >= remainingMinutes) ?? LONGEST_DURATION)
}

/** Returns what the service stores for the user's choices: the reverse of `getAssistantChoice`. */
export function getStoredAssistantFields(
  choice: AssistantChoice & { email_assistant_active: boolean },
  now: Date,
) {
  const { email_assistant_reason: reason, email_assistant_duration: minutes } = choice
  const endsAt = new Date(now.getTime() + Number(minutes) * 60_000).toISOString()
  return {
    email_assistant_status: reason === 'custom' ? choice.email_assistant_custom_reason : reason,
    email_assistant_until: choice.email_assistant_active && minutes !== UNLIMITED ? endsAt : null,
  }
}

/**
 * Turns off the Email Assistant in the record if its time has run out. Otherwise, the next save
 * would start it again.
 */
export function turnOffExpiredAssistant(profile: ProfileRecord): ProfileRecord {
  const until = parseTimeFromService(profile['email_assistant_until'])
  if (!until || until.getTime() > getServiceTime()) return profile
  return {
    ...profile,
    email_assistant_active: 0,
    email_assistant_status: '',
    email_assistant_until: null,
  }
}

/**
 * The Email Assistant's time can run out while the user is selecting a longer duration. Returns the
 * edits that keep it on in this case, because the form still shows it as on.
 */
export function getEditsToKeepAssistantOn(
  fields: ProfileFields,
  changedFields: Partial<ProfileFields>,
  latestRecord: ProfileRecord,
): Partial<ProfileFields> {
  const hasNewDuration = 'email_assistant_duration' in changedFields
  const hasRunOut = !flag(latestRecord['email_assistant_active'])
  if (!fields.email_assistant_active || !hasNewDuration || !hasRunOut) return {}
  return {
    email_assistant_active: true,
    email_assistant_reason: fields.email_assistant_reason,
    email_assistant_custom_reason: fields.email_assistant_custom_reason,
  }
}
