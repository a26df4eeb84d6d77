import { createHttpClient } from '../../lib/http.ts'
import type { ErrorMessageOptions } from '../../lib/requestErrorMessages.ts'
import {
  toObjectOrEmpty,
  flag,
  withDefault,
  type Read,
  record,
  text,
  toTextOrEmpty,
} from '../../lib/read.ts'
import { getServiceTime } from '../../lib/serviceClock.ts'
import { parseTimeFromService } from '../../lib/time.ts'

/**
 * All data that the service stores about a user. Fields that can't be edited here are sent back
 * unchanged.
 */
export type ProfileRecord = Readonly<Record<string, unknown>>

const TEXT_FIELDS = [
  'name',
  'preferred_name',
  'email',
  'pronouns',
  'gender',
  'birthday',
  'nationality',
  'cell_phone',
  'home_phone',
  'work_phone',
  'address',
  'state',
  'zip',
  'timezone',
  'title',
  'company',
  'industry',
  'education',
  'technical_proficiency',
  'hobbies',
  'bio',
  'personal_preferences',
  'response_length',
  'languages',
] as const

const FLAG_FIELDS = [
  'reminder_emails_enabled',
  'feature_updates_enabled',
  'location_services_enabled',
  'proactive_chat_reminders',
  'workflow_morning_briefing',
  'workflow_afternoon_briefing',
  'workflow_voicemail_alerts',
  'workflow_daily_tasks_alert',
  'workflow_estimate_request',
  'workflow_meeting_request',
  'workflow_tech_support',
  'workflow_catch_all',
  'email_assistant_active',
] as const

export type ProfileText = (typeof TEXT_FIELDS)[number]
export type ProfileFlag = (typeof FLAG_FIELDS)[number]

/**
 * Fields of the profile that users can edit. Those in `AssistantChoice` are only sent while the
 * Email Assistant is on.
 */
export interface ProfileFields
  extends Record<ProfileText, string>, Record<ProfileFlag, boolean>, AssistantChoice {
  years_experience: number | null
}

interface AssistantChoice {
  /** Why the Email Assistant is on: one of `EMAIL_ASSISTANT_REASONS`, "custom", or empty. */
  email_assistant_reason: string
  email_assistant_custom_reason: string
  /** How long the Email Assistant stays on, in minutes. "0" means until the user turns it off. */
  email_assistant_duration: string
}

/**
 * Fields that are never sent back: the old inbox settings, and the provider of the default inbox.
 * Both are changed elsewhere.
 */
const NEVER_SENT = ['imap_host', 'imap_port', 'imap_email', 'imap_password', 'email_provider']

export const EMAIL_ASSISTANT_REASONS = [
  'In a meeting',
  'After hours',
  'On vacation',
  'Out sick',
  'Lunch break',
  'In a client session',
  'Traveling',
]

export const EMAIL_ASSISTANT_DURATIONS = [
  { value: '60', label: '1 hour' },
  { value: '120', label: '2 hours' },
  { value: '180', label: '3 hours' },
  { value: '240', label: '4 hours' },
  { value: '480', label: 'Rest of day (8 hours)' },
  { value: '1440', label: '24 hours' },
  { value: '0', label: 'Until I turn it off' },
]

export function getProfileFields(
  profile: ProfileRecord,
  now = new Date(getServiceTime()),
): ProfileFields {
  const years = toTextOrEmpty(profile['years_experience'])
  return {
    ...buildFields(TEXT_FIELDS, (name) => toTextOrEmpty(profile[name])),
    ...buildFields(FLAG_FIELDS, (name) => flag(profile[name])),
    // The service may add a time to the date, so remove it.
    birthday: toTextOrEmpty(profile['birthday']).slice(0, 10),
    feature_updates_enabled: withDefault(flag, true)(profile['feature_updates_enabled']),
    years_experience: years === '' || Number.isNaN(Number(years)) ? null : Number(years),
    ...getEmailAssistantReasonFields(toTextOrEmpty(profile['email_assistant_status'])),
    email_assistant_duration: emailAssistantDurationChoice(profile, now),
  }
}

const buildFields = <Name extends string, Value>(
  names: readonly Name[],
  getValue: (name: Name) => Value,
) => Object.fromEntries(names.map((name) => [name, getValue(name)])) as Record<Name, Value>

const getEmailAssistantReasonFields = (savedReason: string) =>
  savedReason === '' || EMAIL_ASSISTANT_REASONS.includes(savedReason)
    ? { email_assistant_reason: savedReason, email_assistant_custom_reason: '' }
    : { email_assistant_reason: 'custom', email_assistant_custom_reason: savedReason }

/** Duration that is selected while the Email Assistant is off: 4 hours, in minutes. */
const DEFAULT_DURATION = '240'

/**
 * Returns the option to select for the Email Assistant's remaining time: the shortest duration that
 * covers it.
 */
export function emailAssistantDurationChoice(profile: ProfileRecord, now: Date): string {
  if (!flag(profile['email_assistant_active'])) return DEFAULT_DURATION
  if (!profile['email_assistant_until']) return '0'
  const until = parseTimeFromService(profile['email_assistant_until'])
  if (!until) return DEFAULT_DURATION
  // Round down, because `now` can be slightly behind the service's clock. Otherwise, a duration
  // that the user has just chosen would no longer be selected.
  const remainingMinutes = Math.floor((until.getTime() - now.getTime()) / 60_000)
  const choices = EMAIL_ASSISTANT_DURATIONS.map(({ value }) => Number(value)).filter(Boolean)
  return String(choices.find((minutes) => minutes >= remainingMinutes) ?? 1440)
}

export interface Passwords {
  current: string
  next: string
}

/** Returns the request body for saving the profile: the latest record with the user's changes. */
export function getProfileRequestBody(
  profile: ProfileRecord,
  edits: Partial<ProfileFields>,
  passwords: Passwords,
): Record<string, unknown> {
  const fields = { ...getProfileFields(profile), ...edits }
  const body: Record<string, unknown> = {
    ...profile,
    ...edits,
    ...buildFields(FLAG_FIELDS, (name) => (fields[name] ? 1 : 0)),
    ...(passwords.current && { current_password: passwords.current }),
    ...(passwords.next && { new_password: passwords.next }),
  }
  for (const name of NEVER_SENT) delete body[name]
  for (const name of ASSISTANT_CHOICE_FIELDS) {
    if (fields.email_assistant_active) body[name] = fields[name]
    else delete body[name]
  }
  return body
}

const ASSISTANT_CHOICE_FIELDS = [
  'email_assistant_reason',
  'email_assistant_custom_reason',
  'email_assistant_duration',
] as const

/**
 * Returns the profile with the changes that were just saved. It is displayed until the profile has
 * been reloaded.
 */
export function applyEditsToProfile(
  profile: ProfileRecord,
  edits: Partial<ProfileFields>,
  now = new Date(getServiceTime()),
): ProfileRecord {
  const fields = { ...getProfileFields(profile, now), ...edits }
  const { email_assistant_reason: reason, email_assistant_duration: minutes } = fields
  const isOn = fields.email_assistant_active
  const endsAt = new Date(now.getTime() + Number(minutes) * 60_000).toISOString()
  return {
    ...profile,
    ...edits,
    email_assistant_status: reason === 'custom' ? fields.email_assistant_custom_reason : reason,
    email_assistant_until: isOn && minutes !== '0' ? endsAt : null,
  }
}

const readSaved = record({ message: text, provider_sync: record({ status: text }) })

export type SaveResponse = Read<typeof readSaved>

const request = createHttpClient({ base: '/api/profile', xhr: true, fallback: 'Save failed' })

export async function loadProfile(
  signal?: AbortSignal,
  errorMessages: ErrorMessageOptions = { fallback: 'Failed to load profile' },
): Promise<ProfileRecord> {
  const response = await request('', {
    signal,
    errorSources: [],
    // Don't use a cached response. The `Date` header of a new one shows whether the device's clock
    // is wrong, which matters for the Email Assistant's remaining time.
    cache: 'no-store',
    logPrefix: '[Profile] Load error:',
    ...errorMessages,
  })
  const profile = toObjectOrEmpty(response['profile'] ?? response)
  const until = parseTimeFromService(profile['email_assistant_until'])
  if (!until || until.getTime() > getServiceTime()) return profile
  // The Email Assistant's time has run out. Turn it off in the record, because otherwise the next
  // save would start it again.
  return {
    ...profile,
    email_assistant_active: 0,
    email_assistant_status: '',
    email_assistant_until: null,
  }
}

export const saveProfile = (body: object) =>
  request('', {
    method: 'POST',
    json: body,
    read: readSaved,
    errorSources: ['message', 'fields', 'error'],
    fallback: (status) => `Save failed (${status})`,
    logPrefix: '[Profile] Save error:',
  })
