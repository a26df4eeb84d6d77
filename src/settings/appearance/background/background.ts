import { hexToRgb, isHexColor } from '../../../lib/colors.ts'
import { type Read, object, text, textId } from '../../../lib/read.ts'

/** The account's changes to its theme. Everything else has the theme's default value. */
export type ThemeOverrides = Readonly<Record<string, string>>
/** Changes to `ThemeOverrides`. Null restores the theme's default value. */
export type OverridesPatch = Readonly<Record<string, string | null>>

/**
 * The fields that define the chat background:
 *
 * - `chat_bg` contains a ready-made gradient or an image as CSS.
 * - The fields that begin with an underscore contain what such CSS is created from: a solid color,
 *   a custom gradient, or the opacity of an image.
 */
export const CHAT_BACKGROUND_FIELDS = [
  'chat_bg',
  'chat_bg_position',
  'chat_bg_size',
  'chat_bg_repeat',
  '_chat_bg_mode',
  '_chat_bg_flat',
  '_chat_bg_gradient_start',
  '_chat_bg_gradient_end',
  '_chat_bg_gradient_direction',
  '_chat_bg_opacity',
] as const

/**
 * Returns a patch that resets all fields of the chat background. Apply it before setting a new
 * background.
 */
export const emptyChatBackground = (): Record<string, string | null> =>
  Object.fromEntries(CHAT_BACKGROUND_FIELDS.map((field) => [field, null]))

export const CHAT_BACKGROUND_PRESETS = [
  { name: 'Slate', value: 'linear-gradient(135deg, #101828 0%, #1d2939 52%, #344054 100%)' },
  {
    name: 'Midnight',
    value: 'radial-gradient(circle at top, #4338ca 0%, #111827 58%, #030712 100%)',
  },
  { name: 'Ocean', value: 'linear-gradient(145deg, #062a2a 0%, #0f4c5c 48%, #121826 100%)' },
  {
    name: 'Mauve',
    value: 'radial-gradient(circle at 20% 20%, #5b2149 0%, #2b1538 46%, #130d1c 100%)',
  },
  { name: 'Sunrise', value: 'linear-gradient(160deg, #f7efe7 0%, #d8cab2 52%, #b9dce8 100%)' },
  { name: 'Forest', value: 'linear-gradient(135deg, #1f2937 0%, #14532d 50%, #0f172a 100%)' },
] as const

export const GRADIENT_DIRECTIONS = [
  { value: 'to bottom', label: 'Top to bottom' },
  { value: 'to top', label: 'Bottom to top' },
  { value: 'to right', label: 'Left to right' },
  { value: 'to left', label: 'Right to left' },
  { value: '135deg', label: 'Diagonal ↘' },
  { value: '45deg', label: 'Diagonal ↗' },
] as const

export const CHAT_BACKGROUND_TYPES = [
  { id: 'theme', label: 'Theme default', description: 'Follow your chosen theme' },
  { id: 'flat', label: 'Solid color', description: 'No image or gradient' },
  { id: 'presets', label: 'Ready-made gradient', description: 'Choose a color blend' },
  { id: 'gradient', label: 'Custom gradient', description: 'Blend your own colors' },
  { id: 'images', label: 'Background images', description: 'Textures & artwork' },
  { id: 'upload', label: 'Your own photo', description: 'Upload a personal image' },
] as const

export type BackgroundType = (typeof CHAT_BACKGROUND_TYPES)[number]['id']

/** Reads a background image that the service offers. */
export const readThemeBackground = object({
  /** Id of the theme that the image matches. */
  id: textId,
  name: text,
  url: text,
  /** Value to store in `chat_bg` when the image is selected. */
  value: textId,
  theme: text,
})

export type ThemeBackground = Read<typeof readThemeBackground>

/** Parses a stored opacity and limits it to 0–100 percent. The default is 100. */
export function clampChatBackgroundOpacity(value: string | null | undefined): number {
  const percent = Number.parseFloat(value ?? '100')
  return Number.isNaN(percent) ? 100 : Math.min(100, Math.max(0, percent))
}

/**
 * Returns which type of chat background the account has selected. Only solid colors and custom
 * gradients are stored with their type. The others are recognized by their CSS in `chat_bg`.
 */
export function getBackgroundType(
  overrides: ThemeOverrides,
  catalog: readonly ThemeBackground[],
): BackgroundType {
  const { chat_bg: background = '', _chat_bg_mode: mode } = overrides
  if (mode === 'flat' || background.startsWith('#')) return 'flat'
  if (mode === 'gradient') return 'gradient'
  if (catalog.some(({ value }) => value === background)) return 'images'
  if (background.startsWith('url(')) return 'upload'
  if (CHAT_BACKGROUND_PRESETS.some(({ value }) => value === background)) return 'presets'
  return 'theme'
}

/**
 * Returns the patch for switching to another type of background. Null if the user first has to
 * choose an image.
 */
export function getPatchForBackgroundType(
  type: BackgroundType,
  { overrides, catalog, themeId, baseColor }: PatchContext,
): OverridesPatch | null {
  const empty = emptyChatBackground()
  switch (type) {
    case 'theme':
      return empty
    case 'flat':
      return { ...empty, _chat_bg_mode: 'flat', _chat_bg_flat: baseColor }
    case 'gradient':
      return {
        ...empty,
        _chat_bg_mode: 'gradient',
        _chat_bg_gradient_start: baseColor,
        _chat_bg_gradient_end: '#100d1e',
        _chat_bg_gradient_direction: 'to bottom',
      }
    case 'presets':
      return getPatchForPresetGradient(CHAT_BACKGROUND_PRESETS[0].value)
    case 'images': {
      const image = catalog.find(({ id }) => id === themeId) ?? catalog[0]
      return image ? getPatchForImage(image, overrides) : null
    }
    case 'upload':
      return null
  }
}

interface PatchContext {
  overrides: ThemeOverrides
  catalog: readonly ThemeBackground[]
  themeId: string
  /** The page's background color, for example "#2e2751". */
  baseColor: string
}

/**
 * Returns the patch for another solid color. Some accounts have their color in `chat_bg`, so this
 * field is cleared.
 */
export const getPatchForSolidColor = (color: string): OverridesPatch => ({
  _chat_bg_mode: 'flat',
  _chat_bg_flat: color,
  chat_bg: null,
})

/** Returns the patch for selecting a ready-made gradient. */
export const getPatchForPresetGradient = (gradient: string): OverridesPatch => ({
  ...emptyChatBackground(),
  chat_bg: gradient,
})

/** Returns the patch for selecting a background image. */
export const getPatchForImage = (
  { value }: ThemeBackground,
  { _chat_bg_opacity: opacity }: ThemeOverrides,
): OverridesPatch => ({
  ...emptyChatBackground(),
  chat_bg: value,
  chat_bg_position: 'center',
  chat_bg_size: 'cover',
  chat_bg_repeat: 'no-repeat',
  _chat_bg_opacity: opacity || '60',
})

/** Matches the beginning of an image that the service hosts, up to its path. */
const HOSTED_IMAGE = /^url\('(?=\/(?:images\/chat-backgrounds|storage\/theme-backgrounds)\/)/

/**
 * Converts a stored background into a value for `background-image`. For a translucent image, a
 * layer in the page's color is added on top. `assetBase` is the origin that hosts the service's
 * images, if it isn't that of the page.
 *
 * For example, with an opacity of 60 and a black page, `url('/storage/theme-backgrounds/1/a.webp')`
 * becomes `linear-gradient(rgba(0, 0, 0, 0.4), rgba(0, 0, 0, 0.4)), url('…/1/a.webp')`, where "…"
 * begins with `assetBase`.
 */
export function chatBackgroundLayers(
  background: string,
  baseColor: string,
  opacity: number,
  assetBase = '',
): string {
  if (background.startsWith('#')) return `linear-gradient(${background}, ${background})`
  if (!background.startsWith('url(')) return background
  const image = assetBase ? background.replace(HOSTED_IMAGE, () => `url('${assetBase}`) : background
  if (opacity >= 100) return image
  const [red, green, blue] = hexToRgb(baseColor) ?? [46, 39, 81]
  const alpha = Number((1 - Math.max(0, opacity) / 100).toFixed(4))
  const overlay = `rgba(${red}, ${green}, ${blue}, ${alpha})`
  return `linear-gradient(${overlay}, ${overlay}), ${image}`
}

/** Returns whether the background is a photo that this account has uploaded. */
export function isOwnThemeBackground(
  value: string,
  accountId: number | string | null | undefined,
): boolean {
  if (!accountId) return false
  const prefix = `url('/storage/theme-backgrounds/${accountId}/`
  return value.startsWith(prefix) && /^[\w.-]+\.webp'\)$/.test(value.slice(prefix.length))
}

/** Returns the account's custom gradient as CSS, or null if its colors or direction are invalid. */
export function getCustomChatBackgroundGradient(overrides: ThemeOverrides): string | null {
  const {
    _chat_bg_gradient_direction: direction = 'to bottom',
    _chat_bg_gradient_start: start = '#1a162e',
    _chat_bg_gradient_end: end = '#100D1E',
  } = overrides
  const isValid =
    isHexColor(start) &&
    isHexColor(end) &&
    GRADIENT_DIRECTIONS.some(({ value }) => value === direction)
  return isValid ? `linear-gradient(${direction}, ${start}, ${end})` : null
}
