import type { PersonaNameMode } from '../../lib/persona.ts'
import {
  anyId,
  dictionary,
  type Fields,
  flag,
  list,
  optional,
  number,
  oneOf,
  parseJsonObjectOrNull,
  text,
} from '../../lib/read.ts'
import type { ThemeOverrides } from '../appearance/background/background.ts'
import type { ChromeBars } from '../appearance/theme/chromeBars.ts'
import type { InterfaceShape } from '../appearance/theme/themeVariables.ts'
import { readCustomPersona, type CustomPersona } from '../personas/customPersona.ts'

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

/** Parses settings from a response. Supports old formats, and uses defaults for missing fields. */
export function readAccountSettings(stored: Fields): AccountSettings {
  const getStoredTextOrNull = (fieldName: string) => text(stored[fieldName]) || null
  /** Some older records contain objects as JSON strings. */
  const getStoredObject = (fieldName: string) => {
    const value = stored[fieldName]
    return typeof value === 'string' ? parseJsonObjectOrNull(value) : value
  }
  return {
    id: optional(anyId)(stored['id']),
    email_slug: getStoredTextOrNull('email_slug'),
    logo_url: getStoredTextOrNull('logo_url'),
    persona: 'persona' in stored ? optional(text)(stored['persona']) : undefined,
    persona_name_mode: oneOf('proper', 'nickname')(stored['persona_name_mode']),
    persona_name_preferences: dictionary(text)(getStoredObject('persona_name_preferences')),
    persona_proactivity: dictionary(number)(getStoredObject('persona_proactivity')),
    custom_persona: readCustomPersona(getStoredObject('custom_persona')),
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
    theme_overrides: optional(dictionary(text))(getStoredObject('theme_overrides')),
    // Unlike `oneOf`, a cast keeps values that this version of the app doesn't know.
    interface_shape: (getStoredTextOrNull('interface_shape') ?? 'rounded') as InterfaceShape,
    chrome_bars: (getStoredTextOrNull('chrome_bars') ?? 'solid') as ChromeBars,
    show_assistant_avatar: flag(stored['show_assistant_avatar']),
    client_tool_access: dictionary(flag)(getStoredObject('client_tool_access')),
  }
}
