import { contrastRatio, withHexAlphaPercent } from '../../../src/lib/colors.ts'
import type { ThemePreset } from '../../../src/settings/appearance/theme/presets.ts'
import { blendColors, toOpaqueColor } from './colorMixing.ts'
import type { Palette } from './themes.ts'

/** Minimum contrast ratio of small text. 4.5 is required, and the rest is a margin for rounding. */
const MIN_TEXT_CONTRAST = 4.6
/**
 * Minimum contrast ratio between the page background and the main text. It leaves room for muted
 * text colors in between.
 */
const MIN_PAGE_CONTRAST = 8.5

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

/**
 * Derives all colors of a theme from its accent, background, surface and text color, so that all
 * text is readable.
 */
export function buildPaletteFromPreset({
  accent: requestedAccent,
  bg,
  surface: panel,
  text: ink,
  mode,
}: ThemePreset): Palette {
  const text = ink.toLowerCase()
  const isDark = mode === 'dark'
  const [textSideColor, backgroundSideColor] = isDark
    ? ['#ffffff', '#000000']
    : ['#000000', '#ffffff']
  const base = blendColorUntilAccepted(
    bg.toLowerCase(),
    backgroundSideColor,
    (color) => getColorContrast(text, color) >= MIN_PAGE_CONTRAST,
  )
  const surface = blendColorUntilAccepted(
    panel.toLowerCase(),
    backgroundSideColor,
    (color) => getColorContrast(text, color) >= MIN_PAGE_CONTRAST,
  )
  const backgrounds = {
    nav_container: surface,
    bg_deep: blendColors('#000000', isDark ? 0.18 : 0.04, base),
    bg_base: base,
    bg_surface: surface,
    bg_elevated: isDark ? blendColors('#ffffff', 0.05, surface) : blendColors('#ffffff', 0.7, base),
    bg_input: isDark ? blendColors('#000000', 0.1, surface) : blendColors('#ffffff', 0.7, base),
    bg_hover: blendColors(text, 0.08, surface),
    bg_hover_subtle: blendColors(text, 0.04, surface),
    card_bg: withHexAlphaPercent(textSideColor, 4),
    overlay_light: withHexAlphaPercent(textSideColor, 5),
    overlay_medium: withHexAlphaPercent(textSideColor, 7),
    input_field: isDark ? blendColors('#000000', 0.1, surface) : blendColors('#ffffff', 0.7, base),
    input_field_hover: blendColors(text, 0.02, isDark ? surface : base),
  }
  const getOpaqueColorsOnBackgrounds = (colors: string[]) =>
    colors.flatMap((color) => [toOpaqueColor(color, base), toOpaqueColor(color, surface)])
  const getAccentTints = (accent: string) => ({
    accent_tint: withHexAlphaPercent(accent, 12),
    accent_subtle: blendColors(accent, 0.12, surface),
  })
  /**
   * The theme's accent color. It's blended toward the text color until links, which have a mix of
   * both colors, are readable on all backgrounds.
   */
  const accent = blendColorUntilAccepted(requestedAccent.toLowerCase(), text, (color) =>
    isTextColorReadable(
      blendColors(color, 0.65, text),
      getOpaqueColorsOnBackgrounds([
        ...Object.values(backgrounds),
        ...Object.values(getAccentTints(color)),
      ]),
    ),
  )
  const tints = getAccentTints(accent)
  const all = getOpaqueColorsOnBackgrounds([...Object.values(backgrounds), ...Object.values(tints)])
  const makeTextColorReadable = (color: string, testedBackgrounds = all) =>
    blendColorUntilAccepted(color, textSideColor, (each) =>
      isTextColorReadable(each, testedBackgrounds),
    )

  const onAccent =
    getColorContrast(backgroundSideColor, accent) > getColorContrast(textSideColor, accent)
      ? backgroundSideColor
      : textSideColor
  // On hover, the button gets more contrast to its text.
  const accent_hover = blendColors(onAccent === '#000000' ? '#ffffff' : '#000000', 0.12, accent)
  const muted = makeTextColorReadable(blendColors(text, 0.72, base))
  const border = blendColors(text, 0.2, surface)
  const user_bg = blendColorUntilAccepted(
    blendColors(accent, 0.2, surface),
    backgroundSideColor,
    (each) => isTextColorReadable(text, [each]),
  )

  const signals = Object.entries(SIGNALS).flatMap(([name, color]) => {
    const tint = withHexAlphaPercent(color, 12)
    const word = makeTextColorReadable(color, [
      ...all,
      ...all.map((ground) => toOpaqueColor(tint, ground)),
    ])
    const entries = [
      [name, word],
      [`${name}_bg`, tint],
    ]
    const isSolid = name.startsWith('status_') && name !== 'status_neutral'
    return isSolid
      ? [...entries, [`${name}_strong`, makeTextColorReadable(color, [base])]]
      : entries
  })

  return {
    accent,
    accent_hover,
    accent_light: blendColors(textSideColor, 0.3, accent),
    accent_glow: withHexAlphaPercent(accent, 30),
    accent_contrast: onAccent,
    ...tints,
    ...backgrounds,
    border,
    border_subtle: blendColors(text, 0.12, surface),
    dashboard_action_border: withHexAlphaPercent(accent, 40),

    panel_section_bg: backgrounds.bg_surface,
    panel_section_open_bg: backgrounds.bg_elevated,
    panel_section_text: text,
    panel_action_bg: backgrounds.bg_hover,
    panel_action_text: text,
    panel_control_border: border,

    user_bg,
    user_text: text,
    assistant_bg: surface,
    assistant_text: text,
    second_opinion_icon: muted,
    second_opinion_icon_hover: makeTextColorReadable(accent),
    second_opinion_icon_bg: tints.accent_tint,

    header_bg: base,
    header_text: text,
    footer_bg: base,
    footer_border: blendColors(text, 0.12, surface),
    scroll_btn_arrow: text,

    text_primary: text,
    text_secondary: makeTextColorReadable(blendColors(text, 0.85, base)),
    text_muted: muted,
    text_faint: makeTextColorReadable(blendColors(text, 0.62, base)),
    ...(Object.fromEntries(signals) as Pick<Palette, SignalField>),
  }
}

type Signal = keyof typeof SIGNALS
type SignalField =
  | Signal
  | `${Signal}_bg`
  | `${Exclude<Extract<Signal, `status_${string}`>, 'status_neutral'>}_strong`

const getColorContrast = (one: string, other: string) => contrastRatio(one, other) ?? 0

const isTextColorReadable = (textColor: string, backgrounds: readonly string[]) =>
  backgrounds.every((ground) => getColorContrast(textColor, ground) >= MIN_TEXT_CONTRAST)

/**
 * Shifts a color towards another one until `isAccepted` returns true. If it never does, returns the
 * other color.
 */
function blendColorUntilAccepted(
  color: string,
  targetColor: string,
  isAccepted: (color: string) => boolean,
): string {
  for (let share = 0; share < 1; share += 0.03) {
    const shifted = blendColors(targetColor, share, color)
    if (isAccepted(shifted)) return shifted
  }
  return targetColor
}
