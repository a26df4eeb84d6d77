/*
 * Saves, replaces, renames and deletes the user's theme templates over HTTP, and sums up an
 * appearance in one line of text. Every change goes through the same idempotent client and is read
 * with the same reader, so callers get the list of templates back whichever change they made.
 * Nothing is cached here: the caller passes in the appearance and has to store the returned list.
 */
import { createHttpClient, type CallOptions } from '../../../lib/http.ts'
import {
  anyId,
  dictionary,
  list,
  optional,
  oneOf,
  type Read,
  object,
  text,
} from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { chromeBarsLabel } from '../theme/chromeBars.ts'
import { getPresetIdOrDefault, THEME_PRESETS } from '../theme/presets.ts'
import { DEFAULT_FONT, type InterfaceFont, type ThemeSettings } from '../theme/themeVariables.ts'

/** Reads a template, which is an appearance that the user has saved under a name. */
export const readThemeTemplate = object({
  id: anyId,
  name: text,
  theme_preset: optional(text),
  theme_overrides: optional(dictionary(text)),
  interface_shape: optional(oneOf('rounded', 'square', 'pill')),
  chrome_bars: optional(oneOf('solid', 'header_only', 'footer_only', 'hidden')),
})

export type ThemeTemplate = Read<typeof readThemeTemplate>

export type Appearance = Pick<
  ThemeSettings,
  'theme_preset' | 'theme_overrides' | 'interface_shape' | 'chrome_bars'
>

/**
 * Saving a template relies on this message because its call gives none. Replace, rename and delete
 * each pass their own.
 */
const request = createHttpClient({
  base: '/api/account-settings/theme-templates',
  fallbackMessage: 'Template save failed.',
})

const idempotentRequest = createIdempotentClient(request)

const readTemplates = object({ theme_templates: optional(list(readThemeTemplate)) })

// All changes return the saved templates, or null if the response doesn't include them.

export async function saveThemeTemplate(name: string, appearance: Appearance) {
  // The spread sends every property that the object has at run time, and TypeScript also accepts a
  // wider settings object here. getAppearanceSettingsWithDefaults narrows such an object to the
  // four template settings.
  const json = { name, ...appearance }
  const response = await idempotentRequest.create('', { json, read: readTemplates })
  return response.theme_templates
}

async function changeTemplate(id: ThemeTemplate['id'], call: CallOptions) {
  // The reader comes after the spread, so options from a caller can't replace it and the response
  // keeps the shape that the next line needs.
  const response = await idempotentRequest.update(path`/${id}`, { ...call, read: readTemplates })
  return response.theme_templates
}

export const replaceTemplate = (id: ThemeTemplate['id'], appearance: Appearance) =>
  changeTemplate(id, {
    method: 'PUT',
    json: appearance,
    fallbackMessage: 'Template update failed.',
  })

/**
 * Sends the name alone, while replaceTemplate sends the appearance alone with the same method and
 * path.
 */
export const renameTemplate = (id: ThemeTemplate['id'], name: string) =>
  changeTemplate(id, {
    method: 'PUT',
    json: { name },
    fallbackMessage: 'Template rename failed.',
  })

export const deleteTemplate = (id: ThemeTemplate['id']) =>
  changeTemplate(id, { method: 'DELETE', fallbackMessage: 'Template delete failed.' })

/** Returns only the settings that are saved in a theme template, with defaults for missing ones. */
export const getAppearanceSettingsWithDefaults = (settings: Appearance): Appearance => ({
  theme_preset: settings.theme_preset || 'classic',
  theme_overrides: settings.theme_overrides ?? null,
  interface_shape: settings.interface_shape || 'rounded',
  chrome_bars: settings.chrome_bars || 'solid',
})

export function describeAppearance(
  appearance: Appearance,
  fonts: Readonly<Record<string, InterfaceFont>>,
): string {
  const id = getPresetIdOrDefault(appearance.theme_preset)
  const preset = THEME_PRESETS.find((each) => each.id === id)?.name ?? id
  // Without a chosen font, DEFAULT_FONT is looked up, and a key that isn't in the fonts gives
  // "Lato". With no shape and hidden bars, the result then ends in "Lato · rounded · bars hidden".
  const font = fonts[appearance.theme_overrides?.['_font_family'] ?? DEFAULT_FONT]?.name ?? 'Lato'
  return [
    `Based on ${preset}`,
    font,
    appearance.interface_shape ?? 'rounded',
    chromeBarsLabel(appearance.chrome_bars),
  ].join(' · ')
}
