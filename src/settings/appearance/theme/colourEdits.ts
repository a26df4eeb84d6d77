import { patchOverrides } from '../../account/useEdits.ts'
import type { OverridesPatch, ThemeOverrides } from '../background/background.ts'
import { COLOUR_FIELDS, PANEL_COLOR_FALLBACKS } from './colourFields.ts'
import { isBubbleHidden } from './themeVariables.ts'

const createEmptyPatch = (fields: readonly string[]): OverridesPatch =>
  Object.fromEntries(fields.map((field) => [field, null]))

/** Removes all of the account's own colors. The assistant's bubble stays hidden or visible. */
export const createColourReset = (isBubbleHidden: boolean): OverridesPatch => ({
  ...createEmptyPatch([...COLOUR_FIELDS, 'header_shadow', 'assistant_shadow']),
  _assistant_bubble_mode: isBubbleHidden ? 'hidden' : 'visible',
})

/** Makes the panel colors follow the theme again. */
export const panelColourReset: OverridesPatch = createEmptyPatch(Object.keys(PANEL_COLOR_FALLBACKS))

/** Selects a ready-made theme and removes the custom colors of the previous one. */
export const choosePreset = (preset: string, overrides: ThemeOverrides | null) => ({
  theme_preset: preset,
  theme_overrides: patchOverrides(overrides, createColourReset(isBubbleHidden(overrides ?? {}))),
})
