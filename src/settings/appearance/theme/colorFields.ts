/** All colors of a theme, with their labels. */
export const THEME_COLOR_GROUPS = [
  {
    label: 'Brand & actions',
    fields: {
      accent: 'Accent',
      accent_hover: 'Accent hover',
      accent_light: 'Accent light',
      accent_subtle: 'Accent subtle',
      accent_glow: 'Accent glow',
      accent_contrast: 'Text on accent / selected buttons',
      accent_tint: 'Accent tint',
    },
  },
  {
    label: 'Navigation, panels & cards',
    fields: {
      nav_container: 'Navigation container',
      bg_deep: 'Deep background',
      bg_base: 'Page background',
      bg_surface: 'Panel surface',
      bg_elevated: 'Elevated panel',
      bg_input: 'Input surface',
      bg_hover: 'Hover / user bubble fallback',
      bg_hover_subtle: 'Subtle hover',
      border: 'Primary border',
      border_subtle: 'Subtle border',
      dashboard_action_border: 'Dashboard action outlines',
      card_bg: 'Card background',
      overlay_light: 'Light overlay',
      overlay_medium: 'Medium overlay',
    },
  },
  {
    label: 'Panel controls',
    fields: {
      panel_section_bg: 'Accordion background',
      panel_section_open_bg: 'Open accordion background',
      panel_section_text: 'Accordion text and icons',
      panel_action_bg: 'Secondary action button background',
      panel_action_text: 'Secondary action button text',
      panel_control_border: 'Panel control borders',
    },
  },
  {
    label: 'Chat & composer',
    fields: {
      user_bg: 'User bubble',
      user_text: 'User bubble text',
      assistant_bg: 'Assistant bubble',
      assistant_text: 'Assistant bubble text',
      input_field: 'Composer field',
      input_field_hover: 'Composer field hover',
      second_opinion_icon: 'Scales icon',
      second_opinion_icon_hover: 'Scales icon hover',
      second_opinion_icon_bg: 'Scales hover background',
    },
  },
  {
    label: 'Header & footer',
    fields: {
      header_bg: 'Header',
      header_text: 'Header text',
      footer_bg: 'Footer',
      footer_border: 'Footer divider',
      scroll_btn_arrow: 'Scroll button arrow',
    },
  },
  {
    label: 'Text',
    fields: {
      text_primary: 'Primary',
      text_secondary: 'Secondary',
      text_muted: 'Muted',
      text_faint: 'Faint',
    },
  },
  {
    label: 'Status colors',
    fields: {
      status_success: 'Success text',
      status_success_bg: 'Success tint',
      status_success_strong: 'Success solid',
      status_warning: 'Warning text',
      status_warning_bg: 'Warning tint',
      status_warning_strong: 'Warning solid',
      status_error: 'Error text',
      status_error_bg: 'Error tint',
      status_error_strong: 'Error solid',
      status_info: 'Info text',
      status_info_bg: 'Info tint',
      status_info_strong: 'Info solid',
      status_neutral: 'Neutral text',
      status_neutral_bg: 'Neutral tint',
    },
  },
  {
    label: 'Category colors',
    fields: {
      cat_emerald: 'Emerald',
      cat_emerald_bg: 'Emerald tint',
      cat_teal: 'Teal',
      cat_teal_bg: 'Teal tint',
      cat_indigo: 'Indigo',
      cat_indigo_bg: 'Indigo tint',
      cat_green: 'Green',
      cat_green_bg: 'Green tint',
      cat_blue: 'Blue',
      cat_blue_bg: 'Blue tint',
      cat_yellow: 'Yellow',
      cat_yellow_bg: 'Yellow tint',
      cat_purple: 'Purple',
      cat_purple_bg: 'Purple tint',
      cat_pink: 'Pink',
      cat_pink_bg: 'Pink tint',
    },
  },
] as const

/**
 * The conditional type is applied to each group of the union separately, and the resulting keys
 * are then joined. Using keyof directly on the union of all fields objects would keep only the
 * keys that every group shares, and the groups share none. A type without fields contributes
 * nothing.
 */
type FieldsOf<Group> = Group extends { fields: infer Fields } ? keyof Fields : never
/**
 * Derived from the groups above, so a field added there also becomes valid in Palette, gets a row
 * in the color editor and is covered by the full color reset. Two things don't follow by
 * themselves. A new panel color needs an entry in PANEL_COLOR_FALLBACKS, because the reset of
 * panel colors uses the keys of that object. A translucent color has to be listed in
 * ALPHA_COLOR_FIELDS to get an opacity slider, unless its name fits the pattern there.
 */
export type ColorField = FieldsOf<(typeof THEME_COLOR_GROUPS)[number]>
/** The colors of a theme as sent by the service. Some can be missing. */
export type Palette = Partial<Record<ColorField, string>>

/**
 * Lists the fields in the order of the groups. The cast is needed because Object.keys returns
 * plain strings. This constant has to be defined before ALPHA_COLOR_FIELDS, which filters it while
 * the module loads. That filter picks names that start with "status_" or "cat_" and end in "_bg":
 * status_error_bg and cat_blue_bg match, but status_error_strong doesn't. card_bg doesn't match
 * either, since "card" isn't "cat_", which is why it is listed by name.
 */
export const COLOR_FIELDS = THEME_COLOR_GROUPS.flatMap(
  ({ fields }) => Object.keys(fields) as ColorField[],
)

/** For each color of panel controls, the theme color that is used until the user customizes it. */
export const PANEL_COLOR_FALLBACKS = {
  panel_section_bg: 'bg_surface',
  panel_section_open_bg: 'bg_elevated',
  panel_section_text: 'text_primary',
  panel_action_bg: 'bg_hover',
  panel_action_text: 'text_primary',
  panel_control_border: 'border',
} as const satisfies Palette

/** Colors that can be translucent. */
export const ALPHA_COLOR_FIELDS: ReadonlySet<ColorField> = new Set([
  'accent_tint',
  'nav_container',
  'dashboard_action_border',
  'card_bg',
  'overlay_light',
  'overlay_medium',
  'panel_section_bg',
  'panel_section_open_bg',
  'panel_action_bg',
  'panel_control_border',
  'second_opinion_icon',
  'second_opinion_icon_bg',
  ...COLOR_FIELDS.filter((field) => /^(status|cat)_.*_bg$/.test(field)),
])
