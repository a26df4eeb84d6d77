import { PANEL_COLOR_FALLBACKS } from '../../../src/settings/appearance/theme/colourFields.ts'
import {
  getThemeVariables,
  type InterfaceFont,
  type InterfaceShape,
  type ThemeDefaults,
  type ThemeSettings,
} from '../../../src/settings/appearance/theme/themeVariables.ts'
import { ARTWORK } from './artwork.ts'
import { PALETTES } from './themes.ts'

export interface Theme {
  preset: string
  shape: InterfaceShape
}

const FONTS: Record<string, InterfaceFont> = {
  lato: {
    name: 'Lato',
    family: "'Lato', system-ui, sans-serif",
    description: 'Friendly and clear',
    category: 'Sans serif',
  },
  source_serif: {
    name: 'Source Serif 4',
    family: "'Source Serif 4', Georgia, serif",
    description: 'For those who like to read',
    category: 'Serif',
  },
  system: {
    name: 'System',
    family: 'system-ui, sans-serif',
    description: 'What your device uses itself',
    category: 'Sans serif',
  },
}

/** Themes with a generated palette have their own soft background. */
const backgrounds = Object.entries(PALETTES)
  .filter(([id]) => !['classic', 'light_clean', 'gpt_mono'].includes(id))
  .map(([id, { bg_base, bg_deep }]) => [id, `linear-gradient(160deg, ${bg_base}, ${bg_deep})`])

/** The defaults that all accounts can base their appearance on. */
export const THEME_DEFAULTS: ThemeDefaults = {
  custom_palette_defaults: PALETTES['classic']!,
  preset_palette_defaults: PALETTES,
  preset_background_defaults: Object.fromEntries(backgrounds) as Record<string, string>,
  theme_backgrounds: ARTWORK.map(({ id, name, theme }) => ({
    id,
    name,
    theme,
    url: `/images/chat-backgrounds/${id}.svg`,
    value: `url('/images/chat-backgrounds/${id}.svg')`,
  })),
  theme_background_asset_base: '',
  interface_fonts: FONTS,
}

/**
 * In the sample company, the header, the footer and the assistant's messages have no background of
 * their own.
 */
export const getLook = ({ preset, shape }: Theme) => ({
  theme_preset: preset,
  theme_overrides: { _assistant_bubble_mode: 'hidden' } as Record<string, string>,
  interface_shape: shape,
  chrome_bars: 'hidden' as const,
})

/** The style sheet with the colors and corner shapes for all pages of the account. */
export function themeCss(settings: ThemeSettings): string {
  const overrides = { ...settings.theme_overrides, _shape_scope: 'full' }
  const variables = getThemeVariables({ ...settings, theme_overrides: overrides }, THEME_DEFAULTS)
  const ownVariables = Object.entries(variables).filter(
    ([name]) => !isDerivedColor(name, overrides),
  )
  const declarations = ownVariables.map(([name, value]) => `${name}: ${value};`)
  return `:root { ${declarations.join(' ')} }\n${FONT}\n${CORNERS}`
}

/** Whether a panel color defaults to another color. The app knows these defaults. */
const isDerivedColor = (variable: string, overrides: object) => {
  const field = variable.replace('--qv-', '').replaceAll('-', '_')
  return field in PANEL_COLOR_FALLBACKS && !(field in overrides)
}

const FONT = 'body, #root, #root .font-sans { font-family: var(--qv-font-family); }'
const createCornerRule = (selector: string, of: string) =>
  `${selector} { border-radius: var(--qv-radius-${of}) !important; }`

const NO_TEXT = ['checkbox', 'radio', 'range', 'color', 'file', 'hidden']
const NO_FIELD = NO_TEXT.map((type) => `:not([type="${type}"])`).join('')
const ODD = ':not(.rounded-full):not([data-qv-shape-preserve])'
const BOXES = ':is(div, section, article, aside, details)'
const ROUNDED = ':is(.rounded-md, .rounded-lg, .rounded-xl, .rounded-2xl)'

const CORNERS = [
  createCornerRule(`:where(input${NO_FIELD}, select, .qv-shape-input)`, 'input'),
  createCornerRule(':where(textarea:not(.qv-shape-composer))', 'multiline'),
  createCornerRule(
    `:where(button${ODD}, .qv-shape-button, .btn-save, .btn-add, .btn-danger)`,
    'button',
  ),
  createCornerRule(
    `:where(.qv-shape-container, .card, .section-card, .accordion-section, .qv-slide-menu, ${BOXES}${ROUNDED}${ODD})`,
    'container',
  ),
  createCornerRule('.qv-shape-row', 'row'),
  createCornerRule('.qv-shape-composer', 'input'),
  createCornerRule('.qv-shape-composer[data-qv-expanded="true"]', 'multiline'),
  createCornerRule('.qv-shape-composer-control', 'input'),
  createCornerRule('.qv-shape-bubble', 'bubble'),
].join('\n')
