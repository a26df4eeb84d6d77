const size = (name: string, width: number, height: number) => ({ name, width, height })

/** In pixels, with 96 pixels per inch. */
export const CANVAS_SIZE_PRESETS = [
  size('Square · 1080 × 1080', 1080, 1080),
  size('Portrait · 1080 × 1350', 1080, 1350),
  size('Story · 1080 × 1920', 1080, 1920),
  size('Landscape · 1920 × 1080', 1920, 1080),
  size('Letter · 8.5 × 11 in', 816, 1056),
  size('A4 · 210 × 297 mm', 794, 1123),
  size('US card · 3.5 × 2 in', 336, 192),
  size('EU card · 85 × 55 mm', 321, 208),
  size('Trifold · flat sheet', 1056, 816),
  size('Table sign · 7 × 5 in', 672, 480),
  size('Website concept', 1440, 1000),
  size('Website banner', 1600, 400),
  size('Poster · 18 × 24 in', 1728, 2304),
  size('Invitation · 5 × 7 in', 480, 672),
]
