const createPreset = (name: string, width: number, height: number) => ({ name, width, height })

/** Common page sizes, in pixels. There are 96 pixels per inch. */
export const CANVAS_SIZE_PRESETS = [
  createPreset('Square · 1080 × 1080', 1080, 1080),
  createPreset('Portrait · 1080 × 1350', 1080, 1350),
  createPreset('Story · 1080 × 1920', 1080, 1920),
  createPreset('Landscape · 1920 × 1080', 1920, 1080),
  createPreset('Letter · 8.5 × 11 in', 816, 1056),
  createPreset('A4 · 210 × 297 mm', 794, 1123),
  createPreset('US card · 3.5 × 2 in', 336, 192),
  createPreset('EU card · 85 × 55 mm', 321, 208),
  createPreset('Trifold · flat sheet', 1056, 816),
  createPreset('Table sign · 7 × 5 in', 672, 480),
  createPreset('Website concept', 1440, 1000),
  createPreset('Website banner', 1600, 400),
  createPreset('Poster · 18 × 24 in', 1728, 2304),
  createPreset('Invitation · 5 × 7 in', 480, 672),
]
