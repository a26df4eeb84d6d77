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
import {
  ASSISTANT_CHOICE_FIELDS,
  getAssistantChoice,
  getStoredAssistantFields,
  turnOffExpiredAssistant,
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
    ...getAssistantChoice(profile, now),
  }
}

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

/**
 * Returns the profile with the changes that were just saved. It is displayed until the profile has
 * been reloaded. Unlike the request body, it contains what the service stores for the choices of
 * the Email Assistant.
 */
export function applyEditsToProfile(
  profile: ProfileRecord,
  edits: Partial<ProfileFields>,
  now = new Date(getServiceTime()),
): ProfileRecord {
  const fields = { ...getProfileFields(profile, now), ...edits }
  return {
    ...profile,
    ...edits,
    ...getStoredAssistantFields(fields, fields.email_assistant_active, now),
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
  return turnOffExpiredAssistant(toObjectOrEmpty(response['profile'] ?? response))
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
