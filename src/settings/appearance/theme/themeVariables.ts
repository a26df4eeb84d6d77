import { contrastRatio, isHexColor, opaqueHexColor } from '../../../lib/colors.ts'
import {
  CHAT_BACKGROUND_PRESETS,
  chatBackgroundLayers,
  clampChatBackgroundOpacity,
  getCustomChatBackgroundGradient,
  isOwnThemeBackground,
  type ThemeBackground,
  type ThemeOverrides,
} from '../background/background.ts'
import { chromeBarsFlags, type ChromeBars } from './chromeBars.ts'
import {
  COLOR_FIELDS,
  PANEL_COLOR_FALLBACKS,
  type ColorField,
  type Palette,
} from './colorFields.ts'
import { getPresetIdOrDefault, getThemePreset, type ThemePreset } from './presets.ts'

export type InterfaceShape = 'square' | 'rounded' | 'pill'

/** The account's settings that determine its appearance. */
export interface ThemeSettings {
  id?: number | string | null
  theme_preset?: string | null
  theme_overrides?: ThemeOverrides | null
  interface_shape?: InterfaceShape | null
  chrome_bars?: ChromeBars | null
  hide_top_logo?: boolean
  header_brand_style?: 'text' | 'icon' | null
}

export interface InterfaceFont {
  family: string
  name: string
  description: string
  category: string
}

/** Colors, backgrounds and fonts that the service defines for its themes. */
export interface ThemeDefaults {
  custom_palette_defaults: Palette
  preset_palette_defaults: Readonly<Record<string, Palette>>
  preset_background_defaults: Readonly<Record<string, string>>
  theme_backgrounds: readonly ThemeBackground[]
  theme_background_asset_base: string
  interface_fonts: Readonly<Record<string, InterfaceFont>>
}

/**
 * The account's current theme. If the account has changed the colors of a predefined theme, they
 * are included.
 */
export interface ActiveTheme {
  id: string
  preset: ThemePreset
  /** True if the account has changed the theme's colors. */
  isUserTheme: boolean
  /** The theme's own colors. `getColor` also takes the account's changes into account. */
  palette: Palette
  getColor: (field: ColorField) => string | undefined
  isBubbleHidden: boolean
  bars: { header: boolean; footer: boolean }
  fontId: string
  /** Default background of the theme. `background` is the one that is displayed. */
  ownBackground: string
  background: string
}

export const DEFAULT_FONT = 'lato'

export function getActiveTheme(settings: ThemeSettings, defaults: ThemeDefaults): ActiveTheme {
  const overrides = settings.theme_overrides ?? {}
  const id = getPresetIdOrDefault(settings.theme_preset)
  const { custom_palette_defaults: defaultPalette, preset_background_defaults: backgrounds } =
    defaults
  const base = defaults.preset_palette_defaults[id] ?? defaultPalette
  const palette: Palette = { ...base }
  for (const [field, fallbackField] of Object.entries(PANEL_COLOR_FALLBACKS)) {
    const color = overrides[fallbackField] ?? base[fallbackField] ?? defaultPalette[fallbackField]
    if (color) palette[field as ColorField] = color
  }
  const ownBackground = backgrounds[id] ?? backgrounds['classic'] ?? ''
  return {
    id,
    preset: getThemePreset(id),
    isUserTheme:
      settings.theme_preset === 'custom' || COLOR_FIELDS.some((field) => field in overrides),
    palette,
    getColor: (field) => overrides[field] ?? palette[field],
    isBubbleHidden: isAssistantBubbleHidden(overrides),
    bars: chromeBarsFlags(settings.chrome_bars),
    fontId: overrides['_font_family'] ?? DEFAULT_FONT,
    ownBackground,
    background: getActiveChatBackground(overrides, ownBackground),
  }
}

export function isAssistantBubbleHidden(overrides: ThemeOverrides): boolean {
  const { _assistant_bubble_mode: mode, assistant_bg, assistant_shadow } = overrides
  if (mode) return mode === 'hidden'
  return assistant_bg === 'transparent' && assistant_shadow === 'none'
}

function getActiveChatBackground(overrides: ThemeOverrides, presetBackground: string): string {
  const { chat_bg: stored, _chat_bg_flat: flat = stored } = overrides
  const mode = overrides['_chat_bg_mode'] ?? (isHexColor(stored) ? 'flat' : 'theme')
  const customBackground =
    mode === 'flat' && isHexColor(flat)
      ? flat
      : mode === 'gradient'
        ? getCustomChatBackgroundGradient(overrides)
        : null
  return customBackground ?? (stored || presetBackground)
}

/** Returns the theme's CSS variables: `{ '--qv-accent': '#f57f32', … }`. */
export function getThemeCssVariables(
  settings: ThemeSettings,
  defaults: ThemeDefaults,
): Record<string, string> {
  const theme = getActiveTheme(settings, defaults)
  const { getColor, bars, isBubbleHidden: hasNoBubble } = theme
  const font = defaults.interface_fonts[theme.fontId]
  const hasNoBar = !bars.header && !bars.footer
  const pageColor = opaqueHexColor(getColor('bg_base'))
  const bubbleColor = getColor('assistant_bg')
  return {
    ...getColorCssVariables(theme),
    ...toCssVariable(
      'status-bar-bg',
      (bars.header && opaqueHexColor(getColor('header_bg'))) || pageColor,
    ),
    ...getBackgroundCssVariables(settings, defaults, theme),
    ...(bars.header
      ? { '--qv-header-shadow': '0 2px 8px rgba(0,0,0,0.25)' }
      : { '--qv-header-bg': 'transparent', '--qv-header-shadow': 'none' }),
    ...(!bars.footer && {
      '--qv-footer-bg': 'transparent',
      '--qv-footer-border': 'transparent',
    }),
    '--qv-header-backdrop-filter': bars.header ? BLUR : 'none',
    '--qv-footer-backdrop-filter': bars.footer ? BLUR : 'none',
    '--qv-chrome-backdrop-filter': hasNoBar ? 'none' : BLUR,
    ...(hasNoBubble
      ? { '--qv-assistant-bg': 'transparent' }
      : toCssVariable('assistant-bg', isHexColor(bubbleColor) && bubbleColor)),
    '--qv-assistant-shadow': hasNoBubble ? 'none' : '0 1px 2px 0 rgb(0 0 0 / 0.05)',
    ...toCssVariable('font-family', font?.family),
    ...getCornerCssVariables(settings),
    ...getHeaderLogoCssVariables(settings),
  }
}

const BLUR = 'blur(4px)'

const toCssVariable = (name: string, value: string | null | undefined | false) =>
  value ? { [`--qv-${name}`]: value } : {}

const getColorCssVariables = ({ palette, getColor }: ActiveTheme) =>
  Object.fromEntries(
    (Object.keys(palette) as ColorField[])
      .map((field) => [`--qv-${field.replaceAll('_', '-')}`, getColor(field)] as const)
      .filter(([, value]) => isHexColor(value)),
  ) as Record<string, string>

const POSITIONS = new Set([
  'center',
  'top',
  'bottom',
  'left',
  'right',
  'center top',
  'center bottom',
  'left center',
  'right center',
])
const SIZES = new Set(['cover', 'contain', 'auto'])
const REPEATS = new Set(['no-repeat', 'repeat'])

function getBackgroundCssVariables(
  settings: ThemeSettings,
  defaults: ThemeDefaults,
  { background, ownBackground, getColor, preset }: ActiveTheme,
): Record<string, string> {
  const overrides = settings.theme_overrides ?? {}
  const getAllowedOverrideOrDefault = (
    field: string,
    values: ReadonlySet<string>,
    defaultValue: string,
  ) => {
    const value = overrides[field] ?? defaultValue
    return values.has(value) ? value : defaultValue
  }
  // Only use known backgrounds, because any other stored value could contain malicious CSS.
  const isSafe =
    isHexColor(background) ||
    background === ownBackground ||
    CHAT_BACKGROUND_PRESETS.some(({ value }) => value === background) ||
    defaults.theme_backgrounds.some(({ value }) => value === background) ||
    isOwnThemeBackground(background, settings.id) ||
    (overrides['_chat_bg_mode'] === 'gradient' &&
      background === getCustomChatBackgroundGradient(overrides))
  const layers = chatBackgroundLayers(
    background,
    getColor('bg_base') ?? preset.bg,
    clampChatBackgroundOpacity(overrides['_chat_bg_opacity']),
    defaults.theme_background_asset_base,
  )
  return {
    // If the theme has no background, `none` overrides the background in the saved style sheet.
    ...(isSafe && { '--qv-chat-bg': layers || 'none' }),
    '--qv-chat-bg-position': getAllowedOverrideOrDefault('chat_bg_position', POSITIONS, 'center'),
    '--qv-chat-bg-size': getAllowedOverrideOrDefault('chat_bg_size', SIZES, 'cover'),
    '--qv-chat-bg-repeat': getAllowedOverrideOrDefault('chat_bg_repeat', REPEATS, 'no-repeat'),
  }
}

/**
 * Corner radii for each shape of the interface, in this order: rows and buttons, chat bubbles,
 * multi-line fields, containers.
 */
const RADII: Record<InterfaceShape, [string, string, string, string]> = {
  square: ['0px', '0px', '0px', '0px'],
  rounded: ['5px', '5px', '5px', '5px'],
  pill: ['9999px', '1.25rem', '1rem', '1rem'],
}

function getCornerCssVariables({
  interface_shape: shape,
  theme_overrides: overrides,
}: ThemeSettings) {
  // In themes that were saved before `_shape_scope` existed, the shape only applies to some
  // elements. The saved style sheet handles that, so don't set radii here.
  if ((shape ?? 'rounded') !== 'rounded' && overrides?.['_shape_scope'] !== 'full') return {}
  const [control, bubble, multiline, container] = RADII[shape ?? 'rounded'] ?? RADII.rounded
  return {
    '--qv-radius-input': control,
    '--qv-radius-icon-btn': control,
    '--qv-radius-bubble': bubble,
    '--qv-radius-pill-btn': control,
    '--qv-radius-button': control,
    '--qv-radius-row': control,
    '--qv-radius-multiline': multiline,
    '--qv-radius-container': container,
  }
}

const getHeaderLogoCssVariables = ({
  hide_top_logo: isHidden,
  header_brand_style: style,
}: ThemeSettings) => ({
  '--qv-top-logo-display': isHidden ? 'none' : 'block',
  '--qv-brand-text-display': style === 'icon' ? 'none' : 'inline',
  '--qv-brand-icon-display': style === 'icon' ? 'inline' : 'none',
})

const TEXT_BACKGROUNDS: readonly [text: ColorField, ground: ColorField][] = [
  ['text_primary', 'bg_base'],
  ['header_text', 'header_bg'],
  ['text_primary', 'footer_bg'],
  ['user_text', 'user_bg'],
  ['assistant_text', 'assistant_bg'],
]

/** Returns whether any text has too little contrast with its background (below 4.5:1). */
export const hasLowTextContrast = ({
  getColor,
  isBubbleHidden: hasNoBubble,
}: ActiveTheme): boolean =>
  TEXT_BACKGROUNDS.some(([text, ground]) => {
    if (ground === 'assistant_bg' && hasNoBubble) return false
    return (contrastRatio(getColor(text) ?? '', getColor(ground) ?? '') ?? 21) < 4.5
  })
