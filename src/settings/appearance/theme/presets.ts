export interface ThemePreset {
  id: string
  name: string
  desc: string
  /**
   * These colors are only for the preview of the theme. The app gets its colors from the service.
   */
  accent: string
  bg: string
  surface: string
  text: string
  mode: 'dark' | 'light'
}

const createThemePreset = (
  id: string,
  name: string,
  desc: string,
  mode: ThemePreset['mode'],
  colors: string,
): ThemePreset => {
  const [accent = '', bg = '', surface = '', text = ''] = colors.split(' ')
  return { id, name, desc, accent, bg, surface, text, mode }
}

/** The predefined themes. The first one is the default. */
export const THEME_PRESETS: readonly [ThemePreset, ...ThemePreset[]] = [
  createThemePreset(
    'classic',
    'Quorvin Classic',
    'Purple & orange',
    'dark',
    '#f57f32 #2e2751 #3a3461 #ffffff',
  ),
  createThemePreset(
    'gpt_mono',
    'Dark Mode',
    'Pure black & white',
    'dark',
    '#909090 #121212 #1A1A1A #ffffff',
  ),
  createThemePreset(
    'light_clean',
    'Light Mode',
    'White & charcoal',
    'light',
    '#4a4a4a #ffffff #f5f7fa #1a1a1a',
  ),
  createThemePreset(
    'ovlt',
    'Dr. Quorvin',
    'Teal blue & green',
    'dark',
    '#5BD5C0 #317596 #2c5e7a #F7F7F7',
  ),
  createThemePreset(
    'tavo_media',
    'We Love Blue',
    'Navy & sky blue',
    'dark',
    '#77D1F6 #232C56 #1c1e44 #ffffff',
  ),
  createThemePreset(
    'dark_professional',
    'Dark Professional',
    'Charcoal & blue',
    'dark',
    '#3B82F6 #1a1a24 #242430 #f0f0f5',
  ),
  createThemePreset(
    'kestrel_roofing',
    'Construct',
    'Dark slate & orange',
    'dark',
    '#ED772D #1e1e28 #262632 #E8E5E5',
  ),
  createThemePreset(
    'full_suite',
    'Skylight',
    'White & cyan',
    'light',
    '#0CA1CD #ffffff #EFF3F5 #212529',
  ),
  createThemePreset(
    'high_contrast',
    'High Contrast',
    'Dark & bright green',
    'dark',
    '#10B981 #171717 #1f1f1f #ffffff',
  ),
  createThemePreset(
    'copper_cove',
    'Brew Pub',
    'Industrial & olive',
    'dark',
    '#a69244 #1e1e1e #282828 #eae6de',
  ),
  createThemePreset(
    'pqlrt_law',
    'Lawful',
    'White & gold',
    'light',
    '#C0A56F #ffffff #f2f2f2 #343434',
  ),
  createThemePreset(
    'dark_teal',
    'Dark Teal',
    'Charcoal & teal',
    'dark',
    '#14B8A6 #172322 #1e2e2c #f0fdf9',
  ),
  createThemePreset(
    'fernmoor_heights',
    'Forest Green',
    'Green & natural',
    'light',
    '#2e7d32 #f2f8f2 #e8f0e8 #0e1e0e',
  ),
  createThemePreset(
    'greens_direct',
    'Earth & Sea',
    'Cream & sky blue',
    'light',
    '#2199CF #F7EFE7 #f0e6da #27221E',
  ),
  createThemePreset(
    'light_warm',
    'Light Warm',
    'Cream & amber',
    'light',
    '#D97706 #ffffff #faf8f4 #1c1410',
  ),
  createThemePreset(
    'mauve_dark',
    'Mauve Dark',
    'Deep plum & rose',
    'dark',
    '#CBAFC3 #662946 #7F3358 #ffffff',
  ),
  createThemePreset(
    'mauve_light',
    'Mauve Light',
    'Soft lavender & plum',
    'light',
    '#4D3450 #B17FA2 #D2B2CB #3a1028',
  ),
  createThemePreset(
    'exciting_red',
    'Exciting Red',
    'Bold red & gold',
    'dark',
    '#FFD700 #640000 #860101 #ffffff',
  ),
  createThemePreset(
    'clearbrook',
    'ClearBrook',
    'Teal & navy water tones',
    'dark',
    '#6CC7BE #487B8F #242E3F #ffffff',
  ),
]

/**
 * Returns the id of the predefined theme that the account's theme is based on. For custom themes,
 * this is the default one.
 */
export const getPresetIdOrDefault = (id: string | null | undefined): string =>
  !id || id === 'custom' ? THEME_PRESETS[0].id : id

export const getThemePreset = (id: string | null | undefined): ThemePreset =>
  THEME_PRESETS.find((preset) => preset.id === getPresetIdOrDefault(id)) ?? THEME_PRESETS[0]
