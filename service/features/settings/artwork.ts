import { THEME_PRESETS, type ThemePreset } from '../../../src/settings/appearance/theme/presets.ts'

/** Pictures for the chat background, one for each theme. */
export const ARTWORK = THEME_PRESETS.map((preset) => ({
  id: preset.id,
  name: `${preset.name} hills`,
  theme: `Made for ${preset.name}`,
}))

export const isArtworkId = (id: string) => ARTWORK.some((artwork) => artwork.id === id)

export function drawBackgroundArtwork(themePresetId: string): string {
  const preset = THEME_PRESETS.find((each) => each.id === themePresetId) ?? THEME_PRESETS[0]
  return getHillsSvg(preset)
}

/** Draws a background picture: three ridges of hills below a sun, in the colors of a theme. */
const getHillsSvg = ({ bg, surface, accent }: ThemePreset) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 1600 1000" preserveAspectRatio="xMidYMid slice">
<rect width="1600" height="1000" fill="${bg}"/>
<circle cx="1180" cy="330" r="130" fill="${accent}" opacity=".75"/>
<path d="M0 620 Q300 430 620 600 T1220 560 T1600 610 V1000 H0Z" fill="${surface}"/>
<path d="M0 760 Q380 590 760 740 T1600 700 V1000 H0Z" fill="${accent}" opacity=".28"/>
<path d="M0 880 Q420 740 900 860 T1600 830 V1000 H0Z" fill="${surface}"/>
</svg>`
