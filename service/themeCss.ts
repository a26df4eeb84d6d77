/*
 * Turns a preset and a shape into CSS text: variables on `:root`, followed by rules that read
 * them. Only the variables differ between themes; the font and corner rules are the same text each
 * time. The names of the radii therefore have to match those passed to `corner`.
 */
import { PALETTES, type Preset } from './themes.ts'

export interface Theme {
  preset: Preset
  shape: keyof typeof SHAPES
}

/** The style sheet that every page of the account takes its colours and corners from. */
export function themeCss({ preset, shape }: Theme): string {
  // `bg_base` becomes `bg-base`, and later `--qv-bg-base`.
  const colours = Object.entries(PALETTES[preset]).map(([field, colour]) => [
    field.replaceAll('_', '-'),
    colour,
  ])
  const radii = Object.entries(SHAPES[shape]).map(([of, radius]) => [`radius-${of}`, radius])
  // Order matters: when a name occurs twice, CSS takes the later declaration, so the fixed values
  // below override a palette's.
  const variables = [
    ...colours,
    ['status-bar-bg', PALETTES[preset].bg_base],
    ...Object.entries(WITHOUT_BARS_AND_BUBBLE),
    ['font-family', "'Lato', system-ui, sans-serif"],
    ...radii,
  ]
  const declarations = variables.map(([name, value]) => `--qv-${name}: ${value};`)
  return `:root { ${declarations.join(' ')} }\n${FONT}\n${CORNERS}`
}

/** The sample company shows its header, its footer and the assistant's words on the plain page. */
const WITHOUT_BARS_AND_BUBBLE = {
  'header-bg': 'transparent',
  'header-shadow': 'none',
  'header-backdrop-filter': 'none',
  'footer-bg': 'transparent',
  'footer-border': 'transparent',
  'footer-backdrop-filter': 'none',
  'chrome-backdrop-filter': 'none',
  'assistant-bg': 'transparent',
  'assistant-shadow': 'none',
}

/**
 * In a pill, single-line controls are fully round, but taller boxes get 1rem, since 9999px would
 * curve their whole sides.
 */
const SHAPES = {
  square: radii('0px', '0px', '0px', '0px'),
  rounded: radii('5px', '5px', '5px', '5px'),
  pill: radii('9999px', '1.25rem', '1rem', '1rem'),
}

function radii(control: string, bubble: string, multiline: string, container: string) {
  return {
    input: control,
    'icon-btn': control,
    bubble,
    'pill-btn': control,
    button: control,
    row: control,
    multiline,
    container,
  }
}

const FONT = 'body, #root, #root .font-sans { font-family: var(--qv-font-family); }'

/**
 * `!important` is needed because `:where()` has no specificity, so any class with a radius would
 * win otherwise.
 */
const corner = (selector: string, of: string) =>
  `${selector} { border-radius: var(--qv-radius-${of}) !important; }`

const NO_TEXT = ['checkbox', 'radio', 'range', 'color', 'file', 'hidden']
const NO_FIELD = NO_TEXT.map((type) => `:not([type="${type}"])`).join('')
/**
 * Elements that keep their own corners.
 */
const ODD = ':not(.rounded-full):not([data-qv-shape-preserve])'
const BOXES = ':is(div, section, article, aside, details)'
const ROUNDED = ':is(.rounded-md, .rounded-lg, .rounded-xl, .rounded-2xl)'

/**
 * The composer's own rules outrank the `:where()` ones. Once expanded, its extra attribute
 * selector switches it from 'input' to 'multiline': in a pill, from 9999px to 1rem.
 */
const CORNERS = [
  corner(`:where(input${NO_FIELD}, select, .qv-shape-input)`, 'input'),
  corner(':where(textarea:not(.qv-shape-composer))', 'multiline'),
  corner(`:where(button${ODD}, .qv-shape-button, .btn-save, .btn-add, .btn-danger)`, 'button'),
  corner(
    `:where(.qv-shape-container, .card, .section-card, .accordion-section, .qv-slide-menu, ${BOXES}${ROUNDED}${ODD})`,
    'container',
  ),
  corner('.qv-shape-row', 'row'),
  corner('.qv-shape-composer', 'input'),
  corner('.qv-shape-composer[data-qv-expanded="true"]', 'multiline'),
  corner('.qv-shape-composer-control', 'input'),
  corner('.qv-shape-bubble', 'bubble'),
].join('\n')
