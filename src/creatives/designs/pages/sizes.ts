/**
 * Builds the page size presets as plain records. Paper sizes are converted at 96 pixels per inch
 * and rounded: 210 mm / 25.4 × 96 gives 794. The settings pane finds presets by name and by exact
 * size, so both must stay unique.
 */
const createSizePreset = (name: string, width: number, height: number) => ({ name, width, height })

/** Common page sizes, in pixels. There are 96 pixels per inch. */
export const CANVAS_SIZE_PRESETS = [
  createSizePreset('Square · 1080 × 1080', 1080, 1080),
  createSizePreset('Portrait · 1080 × 1350', 1080, 1350),
  createSizePreset('Story · 1080 × 1920', 1080, 1920),
  createSizePreset('Landscape · 1920 × 1080', 1920, 1080),
  createSizePreset('Letter · 8.5 × 11 in', 816, 1056),
  createSizePreset('A4 · 210 × 297 mm', 794, 1123),
  createSizePreset('US card · 3.5 × 2 in', 336, 192),
  createSizePreset('EU card · 85 × 55 mm', 321, 208),
  createSizePreset('Trifold · flat sheet', 1056, 816),
  createSizePreset('Table sign · 7 × 5 in', 672, 480),
  createSizePreset('Website concept', 1440, 1000),
  createSizePreset('Website banner', 1600, 400),
  createSizePreset('Poster · 18 × 24 in', 1728, 2304),
  createSizePreset('Invitation · 5 × 7 in', 480, 672),
]
