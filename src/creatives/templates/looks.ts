import type { DesignFormatKey } from '../document/formats.ts'
import type { Look } from './pen.ts'
import { isBaseStyle, type LayoutStyle } from './layouts/sheet.ts'

type Colors = Pick<Look, 'ink' | 'paper' | 'accent' | 'soft' | 'highlight'>

const createColorPalette = (
  textColor: string,
  backgroundColor: string,
  accent: string,
  soft: string,
  highlight = accent,
) => ({
  ink: textColor,
  paper: backgroundColor,
  accent,
  soft,
  highlight,
})

export const PALETTES: Record<LayoutStyle, Colors & { name: string }> = {
  studio: {
    name: 'Coastal studio',
    ...createColorPalette('#17324b', '#faf6ed', '#df633c', '#e5edf0'),
  },
  editorial: {
    name: 'Warm editorial',
    ...createColorPalette('#352c45', '#fbf3e8', '#a44b3f', '#eddbd1'),
  },
  bold: {
    name: 'Cobalt statement',
    ...createColorPalette('#182c78', '#fff9ed', '#f4b83e', '#e3e5f6'),
  },
  guide: {
    name: 'Local editorial',
    ...createColorPalette('#182b47', '#f7f1e6', '#b54430', '#e6ddce', '#f2b84b'),
  },
  showcase: {
    name: 'Modern showcase',
    ...createColorPalette('#202a50', '#f5f3ff', '#5043a0', '#dedbf1', '#f2ba58'),
  },
  atelier: {
    name: 'Paper atelier',
    ...createColorPalette('#482137', '#fff2df', '#a3334b', '#edc8bd', '#e8ad3b'),
  },
}

const POST_COLORS = createColorPalette('#39223f', '#f4cbd5', '#9b284c', '#dfabbc', '#ffdb78')
const PRINT_COLORS = createColorPalette('#34243f', '#f5bd65', '#8b2d4c', '#e4a495', '#fff1d5')
const SCREEN_COLORS = createColorPalette('#362448', '#e8dff5', '#69429e', '#cdb8df', '#f3bf61')

/**
 * Colors of the layouts in the artistic "atelier" style, for each design format. Formats that
 * aren't listed use the default colors of the style.
 */
const ATELIER_COLORS: Partial<Record<DesignFormatKey, Colors>> = {
  social: POST_COLORS,
  portrait: POST_COLORS,
  story: POST_COLORS,
  poster: PRINT_COLORS,
  flyer: PRINT_COLORS,
  banner: PRINT_COLORS,
  web: SCREEN_COLORS,
  hero: SCREEN_COLORS,
  landscape: SCREEN_COLORS,
  presentation: SCREEN_COLORS,
}

const MOTIFS: Partial<Record<DesignFormatKey, Look['motif']>> = {
  poster: 'orbit',
  web: 'orbit',
  hero: 'orbit',
  landscape: 'orbit',
  flyer: 'rays',
  banner: 'rays',
  tray: 'rays',
}

export const getTemplateLook = (style: LayoutStyle, format: DesignFormatKey): Look => ({
  ...PALETTES[style],
  ...(style === 'atelier' && ATELIER_COLORS[format]),
  isSerif: style === 'editorial' || style === 'atelier',
  motif: MOTIFS[format] ?? 'flower',
  rule: isBaseStyle(style) ? 'Rule' : 'Divider',
})
