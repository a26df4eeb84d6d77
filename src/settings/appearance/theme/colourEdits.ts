import type { OverridesPatch } from '../background/background.ts'
import { COLOUR_FIELDS, PANEL_COLOR_FALLBACKS } from './colourFields.ts'

const none = (fields: readonly string[]): OverridesPatch =>
  Object.fromEntries(fields.map((field) => [field, null]))

/** Takes all colours of the account's own back; whether the assistant has a bubble stays. */
export const withoutColours = (isBubbleHidden: boolean): OverridesPatch => ({
  ...none([...COLOUR_FIELDS, 'header_shadow', 'assistant_shadow']),
  _assistant_bubble_mode: isBubbleHidden ? 'hidden' : 'visible',
})

/** Then they follow the colours of the theme again. */
export const withoutPanelColours: OverridesPatch = none(Object.keys(PANEL_COLOR_FALLBACKS))
