import { saveOver } from '../../kit/data/saveOver.ts'
import { createClient } from '../../lib/http.ts'
import { personaNameMode, type PersonaNameMode } from '../../lib/persona.ts'
import type { PersonaProfile } from '../../lib/session.ts'
import type { ThemeOverrides } from '../appearance/background/background.ts'
import type { ThemeTemplate } from '../appearance/templates/templates.ts'
import type { ChromeBars } from '../appearance/theme/chromeBars.ts'
import type { InterfaceShape, ThemeDefaults } from '../appearance/theme/themeVariables.ts'
import type { ConfidentialStatus } from '../knowledge/confidentialMode.ts'
import {
  CUSTOM_PERSONA_DEFAULTS,
  matchFlavorPreset,
  PERSONA_OPTIONS,
  type CustomPersona,
  type PersonaOptionLists,
} from '../personas/customPersona.ts'
import { DEFAULT_PERSONA } from '../personas/personas.ts'

/** What the owner edits, for the whole account. */
export interface AccountSettings {
  readonly id: number | string | null
  readonly email_slug: string | null
  /** Changes only by requests of its own. */
  readonly logo_url: string | null

  /** "custom" or one of the ready-made; missing or empty while nobody was chosen. */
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

/** What the service offers to choose from. */
export interface SettingsLists extends ThemeDefaults {
  theme_templates: readonly ThemeTemplate[]
  custom_persona_options: PersonaOptionLists
}

export interface AccountRecord {
  is_owner: boolean
  can_manage_confidential: boolean
  confidential_mode: ConfidentialStatus | null
  /** Decides whether somebody who sees no settings is offered Confidential Mode. */
  confidential_mode_industry: string | null
  /** Only the owner gets them. */
  settings: AccountSettings | null
  lists: SettingsLists
}

export interface SavedSettings {
  settings: AccountSettings | null
  lists: Partial<SettingsLists>
  personaProfile: PersonaProfile | null
  chatAvatarEnabled: boolean | null
}

type Fields = Record<string, unknown>

const PATH = '/api/account-settings'

const request = createClient({
  errors: [],
  fallback: (status) => `Request failed (${status})`,
})
const write = createClient({ fallback: 'Failed to save' })

export async function loadAccountSettings(signal: AbortSignal): Promise<AccountRecord> {
  const answer = await request(PATH, { signal })
  const isOwner = answer['is_owner'] === true
  const settings = isOwner ? fieldsIn(answer['settings']) : null
  if (isOwner && !settings) throw new Error('Failed to load settings')
  return {
    is_owner: isOwner,
    can_manage_confidential: answer['can_manage_confidential'] === true,
    confidential_mode: (fieldsIn(answer['confidential_mode']) as ConfidentialStatus | null) ?? null,
    confidential_mode_industry:
      textIn(answer['confidential_mode_industry']) ??
      textIn(fieldsIn(answer['settings'])?.['industry']),
    settings: settings && readSettings(settings),
    lists: { ...NO_LISTS, ...readLists(answer) },
  }
}

export async function saveAccountSettings(
  changed: Partial<AccountSettings>,
): Promise<SavedSettings> {
  const answer = await saveOver(readOwn, changed, (settings) =>
    write(PATH, { method: 'PUT', json: saveBody(settings) }),
  )
  const saved = fieldsIn(answer['settings'])
  const avatar = answer['chat_avatar_enabled']
  return {
    settings: saved && readSettings(saved),
    lists: readLists(answer),
    personaProfile: fieldsIn(answer['persona_profile']),
    chatAvatarEnabled: typeof avatar === 'boolean' ? avatar : null,
  }
}

async function readOwn(): Promise<AccountSettings> {
  const { settings } = await loadAccountSettings(new AbortController().signal)
  if (!settings) throw new Error('Only the account owner can save these settings.')
  return settings
}

export function saveBody(settings: AccountSettings) {
  const { id, email_slug, logo_url, ...edited } = settings
  const { custom_persona: custom, persona_name_preferences: names } = settings
  return {
    ...edited,
    persona_name_mode: personaNameMode(
      names,
      settings.persona || DEFAULT_PERSONA,
      settings.persona_name_mode,
    ),
    custom_persona: { ...custom, flavor_preset_id: matchFlavorPreset(custom) },
    display_name: settings.display_name.trim() || PRODUCT,
    regulatory_notes: settings.regulatory_notes?.trim() || null,
    custom_expertise: settings.custom_expertise?.trim() || null,
  }
}

const PRODUCT = 'Quorvin AI'

/** Settings as any answer may hold them, old forms and gaps included. */
export function readSettings(stored: Fields): AccountSettings {
  const text = (name: string) => textIn(stored[name])
  const isOn = (name: string) => Boolean(stored[name])
  return {
    id: (stored['id'] as AccountSettings['id'] | undefined) ?? null,
    email_slug: text('email_slug'),
    logo_url: text('logo_url'),
    persona: stored['persona'] as string | null | undefined,
    persona_name_mode: stored['persona_name_mode'] === 'nickname' ? 'nickname' : 'proper',
    persona_name_preferences: (readMap(stored['persona_name_preferences']) ?? {}) as Record<
      string,
      string
    >,
    persona_proactivity: (readMap(stored['persona_proactivity']) ?? {}) as Record<string, number>,
    custom_persona: readCustomPersona(stored['custom_persona']),
    industry: text('industry') ?? 'general',
    industry_specialty: text('industry_specialty'),
    services: textsIn(stored['services']),
    tools_software: textsIn(stored['tools_software']),
    regulatory_notes: text('regulatory_notes'),
    custom_expertise: text('custom_expertise'),
    display_name: text('display_name') ?? '',
    hide_top_logo: isOn('hide_top_logo'),
    header_brand_style: stored['header_brand_style'] === 'icon' ? 'icon' : 'text',
    theme_preset: text('theme_preset') ?? 'classic',
    theme_overrides: readMap(stored['theme_overrides']) as ThemeOverrides | null,
    interface_shape: (text('interface_shape') ?? 'rounded') as InterfaceShape,
    chrome_bars: (text('chrome_bars') ?? 'solid') as ChromeBars,
    show_assistant_avatar: isOn('show_assistant_avatar'),
    client_tool_access: (readMap(stored['client_tool_access']) ?? {}) as Record<string, boolean>,
  }
}

/** What is missing or null is as it was at first, so that every field can be shown. */
function readCustomPersona(stored: unknown): CustomPersona {
  const known = Object.entries(readMap(stored) ?? {}).filter(([, value]) => value !== null)
  return { ...CUSTOM_PERSONA_DEFAULTS, ...Object.fromEntries(known) }
}

const NO_LISTS: SettingsLists = {
  custom_palette_defaults: {},
  preset_palette_defaults: {},
  preset_background_defaults: {},
  theme_backgrounds: [],
  theme_background_asset_base: '',
  interface_fonts: {},
  theme_templates: [],
  custom_persona_options: PERSONA_OPTIONS,
}

/** Those lists that the answer holds. */
function readLists(answer: Fields): Partial<SettingsLists> {
  const lists: Fields = {}
  for (const [name, usual] of Object.entries(NO_LISTS)) {
    const found = answer[name]
    const fits =
      typeof found === typeof usual &&
      found !== null &&
      Array.isArray(found) === Array.isArray(usual)
    if (fits) lists[name] = found
  }
  const options = lists['custom_persona_options']
  if (options) lists['custom_persona_options'] = { ...PERSONA_OPTIONS, ...options }
  return lists as Partial<SettingsLists>
}

const textIn = (value: unknown): string | null =>
  typeof value === 'string' && value !== '' ? value : null

const textsIn = (value: unknown): readonly string[] =>
  Array.isArray(value) ? value.filter((entry) => typeof entry === 'string') : []

const fieldsIn = (value: unknown): Fields | null =>
  typeof value === 'object' && value !== null && !Array.isArray(value) ? (value as Fields) : null

/** Older records hold some of them as the text of a JSON object. */
function readMap(value: unknown): Fields | null {
  if (typeof value !== 'string') return fieldsIn(value)
  try {
    return fieldsIn(JSON.parse(value))
  } catch {
    return null
  }
}
