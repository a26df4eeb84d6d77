import { dictionary, type Fields, list, type Reader, object, text } from '../../lib/read.ts'
import { readThemeBackground } from '../appearance/background/background.ts'
import { readThemeTemplate, type ThemeTemplate } from '../appearance/templates/templates.ts'
import type { ThemeDefaults } from '../appearance/theme/themeVariables.ts'
import { readPersonaOptions, type PersonaOptionLists } from '../personas/personaOptions.ts'

/** Options that the owner can choose from in the account settings, such as theme templates. */
export interface SettingsLists extends ThemeDefaults {
  theme_templates: readonly ThemeTemplate[]
  custom_persona_options: PersonaOptionLists
}

/** Readers for the lists of options, which are next to the settings in the service's responses. */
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

export const readSettingsLists = object(LISTS)

/** Returns only the lists of options that are in the response. The others haven't changed. */
export const readReturnedSettingsLists = (response: Fields): Partial<SettingsLists> =>
  Object.fromEntries(
    Object.entries(LISTS)
      .filter(([name]) => response[name] != null)
      .map(([name, readList]) => [name, readList(response[name])]),
  )
