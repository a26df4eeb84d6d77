import { patchOverrides } from '../../account/useEdits.ts'
import type { OverridesPatch, ThemeOverrides } from '../background/background.ts'
import { COLOUR_FIELDS, PANEL_COLOR_FALLBACKS } from './colourFields.ts'
import { isBubbleHidden } from './themeVariables.ts'

const none = (fields: readonly string[]): OverridesPatch =>
  Object.fromEntries(fields.map((field) => [field, null]))

/** Takes all colours of the account's own back; whether the assistant has a bubble stays. */
export const withoutColours = (isBubbleHidden: boolean): OverridesPatch => ({
  ...none([...COLOUR_FIELDS, 'header_shadow', 'assistant_shadow']),
  _assistant_bubble_mode: isBubbleHidden ? 'hidden' : 'visible',
})

/** Then they follow the colours of the theme again. */
export const withoutPanelColours: OverridesPatch = none(Object.keys(PANEL_COLOR_FALLBACKS))

/** A ready-made theme shows in its own colours, not in those that were mixed over the last one. */
export const choosePreset = (preset: string, overrides: ThemeOverrides | null) => ({
  theme_preset: preset,
  theme_overrides: patchOverrides(overrides, withoutColours(isBubbleHidden(overrides ?? {}))),
})
