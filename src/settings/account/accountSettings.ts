import { patchLatestRecord } from '../../kit/data/patchLatestRecord.ts'
import { createHttpClient } from '../../lib/http.ts'
import { personaNameMode, readPersonaProfile, type PersonaNameMode } from '../../lib/persona.ts'
import {
  anyId,
  dictionary,
  type Fields,
  flag,
  isObjectWithFields,
  list,
  optional,
  number,
  oneOf,
  parseJsonObjectOrNull,
  type Reader,
  object,
  text,
} from '../../lib/read.ts'
import type { PersonaProfile } from '../../lib/session.ts'
import { readThemeBackground, type ThemeOverrides } from '../appearance/background/background.ts'
import { readThemeTemplate, type ThemeTemplate } from '../appearance/templates/templates.ts'
import type { ChromeBars } from '../appearance/theme/chromeBars.ts'
import type { InterfaceShape, ThemeDefaults } from '../appearance/theme/themeVariables.ts'
import { readConfidentialStatus, type ConfidentialStatus } from '../knowledge/confidentialMode.ts'
import {
  matchFlavorPreset,
  readCustomPersona,
  readPersonaOptions,
  type CustomPersona,
  type PersonaOptionLists,
} from '../personas/customPersona.ts'
import { DEFAULT_PERSONA, PERSONAS } from '../personas/personas.ts'

/** Settings of the whole account. Only its owner can edit them. */
export interface AccountSettings {
  readonly id: number | string | null
  readonly email_slug: string | null
  /**
   * Address of the account's logo. It isn't sent when the other settings are saved, because the
   * logo is uploaded and removed with separate requests.
   */
  readonly logo_url: string | null

  /**
   * The assistant's persona: "custom" or the id of a predefined one. Empty or missing until the
   * owner selects one.
   */
  persona: string | null | undefined
  persona_name_mode: PersonaNameMode
  persona_name_preferences: Readonly<Record<string, string>>
  persona_proactivity: Readonly<Record<string, number>>
  custom_persona: CustomPersona

  industry: string
  industry_specialty: string | null
  services: readonly string[]
  tools_software: readonly string[]
  regulatory_notes: string | null
  custom_expertise: string | null

  display_name: string
  hide_top_logo: boolean
  header_brand_style: 'text' | 'icon'
  theme_preset: string
  theme_overrides: ThemeOverrides | null
  interface_shape: InterfaceShape
  chrome_bars: ChromeBars
  show_assistant_avatar: boolean

  client_tool_access: Readonly<Record<string, boolean>>
}

/** Options that the owner can choose from in the account settings, such as theme templates. */
export interface SettingsLists extends ThemeDefaults {
  theme_templates: readonly ThemeTemplate[]
  custom_persona_options: PersonaOptionLists
}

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
    lists: readLists(response),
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
  const response = await patchLatestRecord(loadSettingsForSaving, changed, (settings) =>
    saveClient(PATH, { method: 'PUT', json: getSettingsRequestBody(settings), read: readSaved }),
  )
  return {
    settings: response.settings && readAccountSettings(response.settings),
    lists: getReturnedSettingsLists(response),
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
 * `persona_name_mode` (full name or nickname) is the default for all personas, and saving sets it to
 * the mode of the selected persona. The old default is then stored for the personas without a mode
 * of their own, so that their names don't change.
 */
function getPersonaNameFields(settings: AccountSettings) {
  const { persona_name_mode: defaultMode, persona_name_preferences: namePreferences } = settings
  const mode = personaNameMode(namePreferences, settings.persona || DEFAULT_PERSONA, defaultMode)
  return {
    persona_name_mode: mode,
    persona_name_preferences:
      mode === defaultMode
        ? namePreferences
        : { ...mapPersonasToNameMode(defaultMode), ...namePreferences },
  }
}

const mapPersonasToNameMode = (mode: PersonaNameMode) =>
  Object.fromEntries([...PERSONAS.map(({ id }) => id), 'custom'].map((id) => [id, mode]))

const PRODUCT_NAME = 'Quorvin AI'

/** Parses settings from a response. Supports old formats, and uses defaults for missing fields. */
export function readAccountSettings(stored: Fields): AccountSettings {
  const getStoredTextOrNull = (fieldName: string) => text(stored[fieldName]) || null
  return {
    id: optional(anyId)(stored['id']),
    email_slug: getStoredTextOrNull('email_slug'),
    logo_url: getStoredTextOrNull('logo_url'),
    persona: 'persona' in stored ? optional(text)(stored['persona']) : undefined,
    persona_name_mode: oneOf('proper', 'nickname')(stored['persona_name_mode']),
    persona_name_preferences: dictionary(text)(
      parseJsonIfString(stored['persona_name_preferences']),
    ),
    persona_proactivity: dictionary(number)(parseJsonIfString(stored['persona_proactivity'])),
    custom_persona: readCustomPersona(parseJsonIfString(stored['custom_persona'])),
    industry: getStoredTextOrNull('industry') ?? 'general',
    industry_specialty: getStoredTextOrNull('industry_specialty'),
    services: list(text)(stored['services']),
    tools_software: list(text)(stored['tools_software']),
    regulatory_notes: getStoredTextOrNull('regulatory_notes'),
    custom_expertise: getStoredTextOrNull('custom_expertise'),
    display_name: text(stored['display_name']),
    hide_top_logo: flag(stored['hide_top_logo']),
    header_brand_style: oneOf('text', 'icon')(stored['header_brand_style']),
    theme_preset: getStoredTextOrNull('theme_preset') ?? 'classic',
    theme_overrides: optional(dictionary(text))(parseJsonIfString(stored['theme_overrides'])),
    interface_shape: (getStoredTextOrNull('interface_shape') ?? 'rounded') as InterfaceShape,
    chrome_bars: (getStoredTextOrNull('chrome_bars') ?? 'solid') as ChromeBars,
    show_assistant_avatar: flag(stored['show_assistant_avatar']),
    client_tool_access: dictionary(flag)(parseJsonIfString(stored['client_tool_access'])),
  }
}

/**
 * Parses an object that is stored as a JSON string, as in some older records. Returns other values
 * unchanged.
 */
const parseJsonIfString = (value: unknown) =>
  typeof value === 'string' ? parseJsonObjectOrNull(value) : value

const LISTS: { [Name in keyof SettingsLists]: Reader<SettingsLists[Name]> } = {
  custom_palette_defaults: dictionary(text),
  preset_palette_defaults: dictionary(dictionary(text)),
  preset_background_defaults: dictionary(text),
  theme_backgrounds: list(readThemeBackground),
  theme_background_asset_base: text,
  interface_fonts: dictionary(
    object({ family: text, name: text, description: text, category: text }),
  ),
  theme_templates: list(readThemeTemplate),
  custom_persona_options: readPersonaOptions,
}

export const readLists = object(LISTS)

/** Returns only the lists of options that are in the response. The others haven't changed. */
const getReturnedSettingsLists = (response: Fields): Partial<SettingsLists> =>
  Object.fromEntries(
    Object.entries(readLists(response)).filter(([name]) => name in LISTS && response[name] != null),
  )
