import { patchLatestRecord } from '../../kit/data/patchLatestRecord.ts'
import { createHttpClient } from '../../lib/http.ts'
import { personaNameMode, readPersonaProfile, type PersonaNameMode } from '../../lib/persona.ts'
import { flag, isObjectWithFields, object, optional, text } from '../../lib/read.ts'
import type { PersonaProfile } from '../../lib/session.ts'
import { readConfidentialStatus, type ConfidentialStatus } from '../knowledge/confidentialMode.ts'
import { matchFlavorPreset } from '../personas/customPersona.ts'
import { DEFAULT_PERSONA, PERSONAS } from '../personas/personas.ts'
import { readAccountSettings, type AccountSettings } from './accountSettings.ts'
import {
  readReturnedSettingsLists,
  readSettingsLists,
  type SettingsLists,
} from './settingsLists.ts'

export interface AccountRecord {
  is_owner: boolean
  can_manage_confidential: boolean
  confidential_mode: ConfidentialStatus | null
  /**
   * The account's industry. Users who can't see the settings are only offered Confidential Mode in
   * some industries.
   */
  confidential_mode_industry: string | null
  /** Null for everyone except the owner. */
  settings: AccountSettings | null
  lists: SettingsLists
}

export interface SavedSettings {
  settings: AccountSettings | null
  lists: Partial<SettingsLists>
  personaProfile: PersonaProfile | null
  chatAvatarEnabled: boolean | null
}

const PATH = '/api/account-settings'
const PRODUCT_NAME = 'Quorvin AI'

const request = createHttpClient({
  errorMessageSources: [],
  fallbackMessage: (status) => `Request failed (${status})`,
})
const saveClient = createHttpClient({ fallbackMessage: 'Failed to save' })

/**
 * Returns the settings as the service has sent them, or null. `readAccountSettings` parses them
 * afterwards, because older records have other formats.
 */
const toObjectOrNull = (value: unknown) => (isObjectWithFields(value) ? value : null)

const readResponse = object({
  is_owner: flag,
  can_manage_confidential: flag,
  confidential_mode: optional(readConfidentialStatus),
  confidential_mode_industry: text,
  settings: toObjectOrNull,
})

export const loadAccountSettings = (signal: AbortSignal) => loadAccountRecord(request, signal)

async function loadAccountRecord(
  client: typeof request,
  signal?: AbortSignal,
): Promise<AccountRecord> {
  const response = await client(PATH, { signal, read: readResponse })
  const { is_owner: isOwner, settings } = response
  if (isOwner && !settings) throw new Error('Failed to load settings')
  return {
    is_owner: isOwner,
    can_manage_confidential: response.can_manage_confidential,
    confidential_mode: response.confidential_mode,
    confidential_mode_industry:
      response.confidential_mode_industry || text(settings?.['industry']) || null,
    settings: isOwner && settings ? readAccountSettings(settings) : null,
    // `readResponse` doesn't name the lists of options, but keeps them.
    lists: readSettingsLists(response),
  }
}

const readSaved = object({
  settings: toObjectOrNull,
  persona_profile: readPersonaProfile,
  chat_avatar_enabled: optional(flag),
})

export async function saveAccountSettings(
  changed: Partial<AccountSettings>,
): Promise<SavedSettings> {
  const response = await patchLatestRecord({
    loadLatest: loadSettingsForSaving,
    changes: changed,
    save: (settings) =>
      saveClient(PATH, { method: 'PUT', json: getSettingsRequestBody(settings), read: readSaved }),
  })
  return {
    settings: response.settings && readAccountSettings(response.settings),
    lists: readReturnedSettingsLists(response),
    personaProfile: response.persona_profile,
    chatAvatarEnabled: response.chat_avatar_enabled,
  }
}

async function loadSettingsForSaving(): Promise<AccountSettings> {
  // This request is part of a save, so it uses the error messages for saving.
  const { settings } = await loadAccountRecord(saveClient)
  if (!settings) throw new Error('Only the account owner can save these settings.')
  return settings
}

export function getSettingsRequestBody(settings: AccountSettings) {
  const { id, email_slug, logo_url, ...edited } = settings
  const { custom_persona: customPersona } = settings
  return {
    ...edited,
    ...getPersonaNameFields(settings),
    custom_persona: { ...customPersona, flavor_preset_id: matchFlavorPreset(customPersona) },
    display_name: settings.display_name.trim() || PRODUCT_NAME,
    regulatory_notes: settings.regulatory_notes?.trim() || null,
    custom_expertise: settings.custom_expertise?.trim() || null,
  }
}

/**
 * `persona_name_mode` (proper name or nickname) is the default for all personas, and saving sets it
 * to the mode of the selected persona. So that the names of the others don't change, the old default
 * is then stored as their own mode.
 *
 * For example, if the user selects the nickname for the current persona, the default changes from
 * "proper" to "nickname", and all other personas get the mode "proper".
 */
function getPersonaNameFields(settings: AccountSettings) {
  const { persona_name_mode: oldDefault, persona_name_preferences: namePreferences } = settings
  const selectedPersona = settings.persona || DEFAULT_PERSONA
  const newDefault = personaNameMode(namePreferences, selectedPersona, oldDefault)
  return {
    persona_name_mode: newDefault,
    persona_name_preferences:
      newDefault === oldDefault
        ? namePreferences
        : { ...mapPersonasToNameMode(oldDefault), ...namePreferences },
  }
}

const mapPersonasToNameMode = (mode: PersonaNameMode) =>
  Object.fromEntries([...PERSONAS.map(({ id }) => id), 'custom'].map((id) => [id, mode]))
