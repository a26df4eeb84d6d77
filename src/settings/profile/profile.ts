import { omitFields } from '../../kit/data/changedFields.ts'
import { flag, toTextOrEmpty, withDefault } from '../../lib/read.ts'
import { getServiceTime } from '../../lib/serviceClock.ts'
import {
  ASSISTANT_CHOICE_FIELDS,
  getAssistantChoice,
  getStoredAssistantFields,
  type AssistantChoice,
} from './emailAssistant.ts'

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

/**
 * Fields that are never sent back: the old inbox settings, and the provider of the default inbox.
 * Both are changed elsewhere.
 */
const NEVER_SENT = ['imap_host', 'imap_port', 'imap_email', 'imap_password', 'email_provider']

/** `now` is only used to calculate the Email Assistant's remaining time. */
export function getProfileFields(
  profile: ProfileRecord,
  now = new Date(getServiceTime()),
): ProfileFields {
  return {
    ...buildFields(TEXT_FIELDS, (name) => toTextOrEmpty(profile[name])),
    ...buildFields(FLAG_FIELDS, (name) => flag(profile[name])),
    // These fields need more than the conversion above. The service may add a time to the birthday.
    birthday: toTextOrEmpty(profile['birthday']).slice(0, 10),
    feature_updates_enabled: withDefault(flag, true)(profile['feature_updates_enabled']),
    years_experience: parseYears(toTextOrEmpty(profile['years_experience'])),
    ...getAssistantChoice(profile, now),
  }
}

const parseYears = (years: string): number | null =>
  years === '' || Number.isNaN(Number(years)) ? null : Number(years)

const buildFields = <Name extends string, Value>(
  names: readonly Name[],
  getValue: (name: Name) => Value,
) => Object.fromEntries(names.map((name) => [name, getValue(name)])) as Record<Name, Value>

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
  const currentFields = { ...getProfileFields(profile), ...edits }
  const record = omitFields({ ...profile, ...edits }, [...NEVER_SENT, ...ASSISTANT_CHOICE_FIELDS])
  // This is only sent while the Email Assistant is on, so it was left out of `record`.
  const assistantChoice =
    currentFields.email_assistant_active &&
    buildFields(ASSISTANT_CHOICE_FIELDS, (name) => currentFields[name])
  // The service expects 0 or 1 for each flag, even if it is missing in the record.
  const flags = buildFields(FLAG_FIELDS, (name) => (currentFields[name] ? 1 : 0))
  return {
    ...record,
    ...flags,
    ...assistantChoice,
    ...(passwords.current && { current_password: passwords.current }),
    ...(passwords.next && { new_password: passwords.next }),
  }
}

/**
 * Returns the record that the service will return after this save. It is displayed until the profile
 * has been reloaded.
 */
export function getProfileAfterSave(
  profile: ProfileRecord,
  edits: Partial<ProfileFields>,
  now = new Date(getServiceTime()),
): ProfileRecord {
  const currentFields = { ...getProfileFields(profile, now), ...edits }
  return {
    ...profile,
    ...edits,
    ...getStoredAssistantFields(currentFields, now),
  }
}
