import { mergeThemeOverrides } from '../../account/useSettingsFormActions.ts'
import type { OverridesPatch, ThemeOverrides } from '../background/background.ts'
import { COLOR_FIELDS, PANEL_COLOR_FALLBACKS } from './colorFields.ts'
import { isAssistantBubbleHidden } from './themeVariables.ts'

const createResetPatch = (fields: readonly string[]): OverridesPatch =>
  Object.fromEntries(fields.map((field) => [field, null]))

/**
 * Returns a patch that removes all custom colors. It doesn't change whether the assistant's bubble
 * is hidden.
 */
export const getColorResetPatch = (isBubbleHidden: boolean): OverridesPatch => ({
  ...createResetPatch([...COLOR_FIELDS, 'header_shadow', 'assistant_shadow']),
  _assistant_bubble_mode: isBubbleHidden ? 'hidden' : 'visible',
})

/** Patch that removes the custom colors of panel controls. */
export const panelColorResetPatch: OverridesPatch = createResetPatch(
  Object.keys(PANEL_COLOR_FALLBACKS),
)

/**
 * Returns the settings for selecting a predefined theme. Removes the custom colors of the previous
 * one.
 */
export const getSettingsForThemePreset = (preset: string, overrides: ThemeOverrides | null) => ({
  theme_preset: preset,
  theme_overrides: mergeThemeOverrides(
    overrides,
    getColorResetPatch(isAssistantBubbleHidden(overrides ?? {})),
  ),
})
