/*
 * Builds the style sheet that gives an account's pages their colors, font and corner shapes.
 * `createThemeCss` passes the settings and THEME_DEFAULTS to `getThemeCssVariables`, drops the
 * variables that `isDerivedColor` recognizes and writes the rest into one `:root` rule. The font
 * and corner rules after it are constant text that reads those variables, so a change of theme
 * affects only the `:root` part.
 */
import { PANEL_COLOR_FALLBACKS } from '../../../src/settings/appearance/theme/colorFields.ts'
import {
  getThemeCssVariables,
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
    description: 'For people who like to read',
    category: 'Serif',
  },
  system: {
    name: 'System',
    family: 'system-ui, sans-serif',
    description: 'Your device’s default font',
    category: 'Sans serif',
  },
}

/** Background gradients of all themes whose palette is generated. */
const backgrounds = Object.entries(PALETTES)
  .filter(([id]) => !['classic', 'light_clean', 'gpt_mono'].includes(id))
  .map(([id, { bg_base, bg_deep }]) => [id, `linear-gradient(160deg, ${bg_base}, ${bg_deep})`])

/**
 * Colors and backgrounds of the built-in themes. The appearance settings use them for everything
 * that an account hasn't changed.
 */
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
 * Returns the appearance of the sample company. Its header, footer and assistant messages have no
 * background.
 */
export const getSampleAppearance = ({ preset, shape }: Theme) => ({
  theme_preset: preset,
  theme_overrides: { _assistant_bubble_mode: 'hidden' } as Record<string, string>,
  interface_shape: shape,
  chrome_bars: 'hidden' as const,
})

/** Returns the style sheet with the colors and corner shapes for all pages of the account. */
export function createThemeCss(settings: ThemeSettings): string {
  // The scope comes after the spread, so it wins over a value in the settings. Spreading into a
  // new object leaves the caller's overrides unchanged.
  const overrides = { ...settings.theme_overrides, _shape_scope: 'full' }
  const variables = getThemeCssVariables(
    { ...settings, theme_overrides: overrides },
    THEME_DEFAULTS,
  )
  const ownVariables = Object.entries(variables).filter(
    ([name]) => !isDerivedColor(name, overrides),
  )
  const declarations = ownVariables.map(([name, value]) => `${name}: ${value};`)
  // FONT and CORNERS are declared further down as constants. That works because they are read when
  // the function runs; a call while this module is still loading would throw.
  return `:root { ${declarations.join(' ')} }\n${FONT}\n${CORNERS}`
}

/**
 * Returns whether the app derives the color of this variable from another color. The style sheet
 * can omit it then.
 */
const isDerivedColor = (variable: string, overrides: object) => {
  // "--qv-card-bg" becomes "card_bg", the spelling of the palette fields. The prefix has to go
  // first, because its hyphens would otherwise turn into underscores too.
  const field = variable.replace('--qv-', '').replaceAll('-', '_')
  // A color that the account has overridden must stay in the style sheet, or the app would keep
  // deriving it. The key alone counts here, whatever its value.
  return field in PANEL_COLOR_FALLBACKS && !(field in overrides)
}

const FONT = 'body, #root, #root .font-sans { font-family: var(--qv-font-family); }'
const createBorderRadiusRule = (selector: string, radiusName: string) =>
  `${selector} { border-radius: var(--qv-radius-${radiusName}) !important; }`

const NON_TEXT_TYPES = ['checkbox', 'radio', 'range', 'color', 'file', 'hidden']
/**
 * Joins one `:not()` per type, starting with `:not([type="checkbox"]):not([type="radio"])`. An
 * input without a type attribute passes them all and counts as a text field.
 */
const IS_TEXT_FIELD = NON_TEXT_TYPES.map((type) => `:not([type="${type}"])`).join('')
const HAS_DEFAULT_SHAPE = ':not(.rounded-full):not([data-qv-shape-preserve])'
const BOXES = ':is(div, section, article, aside, details)'
const ROUNDED = ':is(.rounded-md, .rounded-lg, .rounded-xl, .rounded-2xl)'

/**
 * Every rule is `!important`, so specificity decides between them, then order. `:where()` has no
 * specificity: the `.qv-shape-*` rules outside it win over those inside, and among those inside
 * the later one wins, so a button with the class `card` gets the container radius. The expanded
 * composer beats the plain one through its extra attribute selector.
 */
const CORNERS = [
  createBorderRadiusRule(`:where(input${IS_TEXT_FIELD}, select, .qv-shape-input)`, 'input'),
  createBorderRadiusRule(':where(textarea:not(.qv-shape-composer))', 'multiline'),
  createBorderRadiusRule(
    `:where(button${HAS_DEFAULT_SHAPE}, .qv-shape-button, .btn-save, .btn-add, .btn-danger)`,
    'button',
  ),
  createBorderRadiusRule(
    `:where(.qv-shape-container, .card, .section-card, .accordion-section, .qv-slide-menu, ${BOXES}${ROUNDED}${HAS_DEFAULT_SHAPE})`,
    'container',
  ),
  createBorderRadiusRule('.qv-shape-row', 'row'),
  createBorderRadiusRule('.qv-shape-composer', 'input'),
  createBorderRadiusRule('.qv-shape-composer[data-qv-expanded="true"]', 'multiline'),
  createBorderRadiusRule('.qv-shape-composer-control', 'input'),
  createBorderRadiusRule('.qv-shape-bubble', 'bubble'),
].join('\n')
