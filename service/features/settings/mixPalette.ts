/*
 * Expands four colors of a theme preset into a full palette. The backgrounds are settled first, by
 * moving them away from the text color. Next comes the accent color, which has to work on those
 * backgrounds and on its own tints. Text and signal colors come last, because they are tested
 * against everything before them. One search function, shift, makes all of these adjustments.
 */
import { contrastRatio, withHexAlphaPercent } from '../../../src/lib/colours.ts'
import type { ThemePreset } from '../../../src/settings/appearance/theme/presets.ts'
import { blend, over } from './colourMixing.ts'
import type { Palette } from './themes.ts'

/** Small text needs a contrast of 4.5. The rest allows for rounding. */
const READABLE = 4.6
/** The contrast between the page and its text, so that there is room for the colors in between. */
const ROOMY = 8.5

/**
 * Starting colors, which may be moved to stay readable. The prefix of a name decides whether it
 * also gets a "_strong" variant.
 */
const SIGNALS = {
  status_success: '#2fae73',
  status_warning: '#d99a06',
  status_error: '#ef5b52',
  status_info: '#4b93ee',
  status_neutral: '#8a8f9c',
  cat_emerald: '#1fa971',
  cat_teal: '#16a39b',
  cat_indigo: '#7c7ff2',
  cat_green: '#6aa83a',
  cat_blue: '#4b93ee',
  cat_yellow: '#d99a06',
  cat_purple: '#a873e8',
  cat_pink: '#e0609c',
} as const

/** Derives all colors of a theme from the four known ones, so that all text is readable. */
export function mixPalette({
  accent: wanted,
  bg,
  surface: panel,
  text: ink,
  mode,
}: ThemePreset): Palette {
  const text = ink.toLowerCase()
  const isDark = mode === 'dark'
  // "near" is the extreme on the text's side and "far" the opposite one: white and black in dark
  // mode, swapped in light mode.
  const [near, far] = isDark ? ['#ffffff', '#000000'] : ['#000000', '#ffffff']
  // The text color stays fixed, so the page has to give way.
  const base = shift(bg.toLowerCase(), far, (colour) => contrast(text, colour) >= ROOMY)
  const surface = shift(panel.toLowerCase(), far, (colour) => contrast(text, colour) >= ROOMY)
  // Anything that text may be placed on. A background added here automatically takes part in the
  // checks below.
  const grounds = {
    nav_container: surface,
    bg_deep: blend('#000000', isDark ? 0.18 : 0.04, base),
    bg_base: base,
    bg_surface: surface,
    bg_elevated: isDark ? blend('#ffffff', 0.05, surface) : blend('#ffffff', 0.7, base),
    bg_input: isDark ? blend('#000000', 0.1, surface) : blend('#ffffff', 0.7, base),
    bg_hover: blend(text, 0.08, surface),
    bg_hover_subtle: blend(text, 0.04, surface),
    card_bg: withHexAlphaPercent(near, 4),
    overlay_light: withHexAlphaPercent(near, 5),
    overlay_medium: withHexAlphaPercent(near, 7),
    input_field: isDark ? blend('#000000', 0.1, surface) : blend('#ffffff', 0.7, base),
    input_field_hover: blend(text, 0.02, isDark ? surface : base),
  }
  // A translucent color looks different on the page and on a panel, so both results are checked.
  const seen = (colours: string[]) =>
    colours.flatMap((colour) => [over(colour, base), over(colour, surface)])
  // A function because the search for the accent color needs the tints of each candidate.
  const tintsOf = (accent: string) => ({
    accent_tint: withHexAlphaPercent(accent, 12),
    accent_subtle: blend(accent, 0.12, surface),
  })
  /** Links are a mix of the accent color and the text color. */
  const accent = shift(wanted.toLowerCase(), text, (colour) =>
    isReadable(
      blend(colour, 0.65, text),
      seen([...Object.values(grounds), ...Object.values(tintsOf(colour))]),
    ),
  )
  const tints = tintsOf(accent)
  const all = seen([...Object.values(grounds), ...Object.values(tints)])
  // Moves a color towards white or black until it is readable on the given backgrounds, by default
  // all of them.
  const read = (colour: string, on = all) => shift(colour, near, (each) => isReadable(each, on))

  // Uses black or white on buttons, whichever contrasts more with the accent color.
  const onAccent = contrast(far, accent) > contrast(near, accent) ? far : near
  // The hover color moves away from the color of the button's text.
  const accent_hover = blend(onAccent === '#000000' ? '#ffffff' : '#000000', 0.12, accent)
  const muted = read(blend(text, 0.72, base))
  const border = blend(text, 0.2, surface)
  // Here the background moves, because the message keeps the normal text color.
  const user_bg = shift(blend(accent, 0.2, surface), far, (each) => isReadable(text, [each]))

  const signals = Object.entries(SIGNALS).flatMap(([name, colour]) => {
    const tint = withHexAlphaPercent(colour, 12)
    // A signal word may also stand on its own tint, so the tint over each background is checked
    // too.
    const word = read(colour, [...all, ...all.map((ground) => over(tint, ground))])
    const entries = [
      [name, word],
      [`${name}_bg`, tint],
    ]
    const isSolid = name.startsWith('status_') && name !== 'status_neutral'
    // The strong variant only has to be readable on the page itself, so it can stay closer to the
    // original color.
    return isSolid ? [...entries, [`${name}_strong`, read(colour, [base])]] : entries
  })

  return {
    accent,
    accent_hover,
    accent_light: blend(near, 0.3, accent),
    accent_glow: withHexAlphaPercent(accent, 30),
    accent_contrast: onAccent,
    ...tints,
    ...grounds,
    border,
    border_subtle: blend(text, 0.12, surface),
    dashboard_action_border: withHexAlphaPercent(accent, 40),

    panel_section_bg: grounds.bg_surface,
    panel_section_open_bg: grounds.bg_elevated,
    panel_section_text: text,
    panel_action_bg: grounds.bg_hover,
    panel_action_text: text,
    panel_control_border: border,

    user_bg,
    user_text: text,
    assistant_bg: surface,
    assistant_text: text,
    second_opinion_icon: muted,
    second_opinion_icon_hover: read(accent),
    second_opinion_icon_bg: tints.accent_tint,

    header_bg: base,
    header_text: text,
    footer_bg: base,
    footer_border: blend(text, 0.12, surface),
    scroll_btn_arrow: text,

    text_primary: text,
    text_secondary: read(blend(text, 0.85, base)),
    text_muted: muted,
    text_faint: read(blend(text, 0.62, base)),
    ...(Object.fromEntries(signals) as Pick<Palette, SignalField>),
  }
}

type Signal = keyof typeof SIGNALS
/**
 * Must follow the same rule as isSolid. The cast in the returned palette hides any difference from
 * the compiler.
 */
type SignalField =
  | Signal
  | `${Signal}_bg`
  | `${Exclude<Extract<Signal, `status_${string}`>, 'status_neutral'>}_strong`

/**
 * A contrast that can't be determined counts as 0 and thus fails each threshold.
 */
const contrast = (one: string, other: string) => contrastRatio(one, other) ?? 0

const isReadable = (text: string, grounds: readonly string[]) =>
  grounds.every((ground) => contrast(text, ground) >= READABLE)

/** The color itself, or the nearest one on the way to another color that fits. */
function shift(colour: string, towards: string, fits: (colour: string) => boolean): string {
  // Starts at 0, so a color that already fits isn't mixed with the other one. Steps of 3% allow up
  // to 34 attempts.
  for (let share = 0; share < 1; share += 0.03) {
    const shifted = blend(towards, share, colour)
    if (fits(shifted)) return shifted
  }
  // No mixture fits, so the target is used without a check of its own.
  return towards
}
