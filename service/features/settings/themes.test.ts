/*
 * Checks that the built-in palettes are complete and readable, and that the classic theme agrees
 * with the static design tokens. For each palette, the translucent backgrounds are first flattened
 * to opaque colors. The contrast cases then only list triples of text, color and ground, which one
 * shared test body measures. The tokens are read once and also supply the formula for link colors.
 */
import { readFileSync } from 'node:fs'
import { describe, expect, test } from 'vitest'
import { contrastRatio } from '../../../src/lib/colors.ts'
import {
  COLOR_FIELDS,
  type ColorField,
} from '../../../src/settings/appearance/theme/colorFields.ts'
import {
  hasLowTextContrast,
  getActiveTheme,
} from '../../../src/settings/appearance/theme/themeVariables.ts'
import { blendColors, toOpaqueColor } from './colorMixing.ts'
import { getSampleAppearance, THEME_DEFAULTS, createThemeCss } from './themeCss.ts'
import { PALETTES, type Palette } from './themes.ts'

/**
 * `--qv-bg-base: #ffffff;` becomes the entry "bg-base" with the value "#ffffff". If a variable is
 * declared more than once, the last value wins.
 */
const getVariables = (css: string) =>
  Object.fromEntries(
    [...css.matchAll(/--qv-([\w-]+):\s*([^;]+);/g)].map(([, name, value]) => [name, value]),
  ) as Record<string, string>

/**
 * The path is relative to the working directory, so the tests must be started from the folder that
 * contains `src`.
 */
const tokens = getVariables(readFileSync('src/kit/styles/tokens.css', 'utf8'))

test('the app looks the same before and after the classic theme has loaded', () => {
  const theme = getVariables(
    createThemeCss(getSampleAppearance({ preset: 'classic', shape: 'rounded' })),
  )
  // The tokens may define more variables than the theme, but each variable of the theme must be
  // there with the same value.
  expect(tokens).toMatchObject(theme)
})

describe.each(Object.entries(PALETTES))('the theme %s', (preset, palette) => {
  const fields = Object.keys(palette) as ColorField[]
  const getFieldsMatching = (pattern: RegExp) => fields.filter((field) => pattern.test(field))
  // Only one word of letters may follow the prefix, so names like "status_x_bg", which are
  // backgrounds, don't match.
  const anyText = getFieldsMatching(/^(text|status|cat)_[a-z]+$/)
  const grounds = getFieldsMatching(
    /^(bg_\w+|card_bg|nav_container|accent_(tint|subtle)|overlay_\w+|input_field\w*)$/,
  ).flatMap((field) => [
    { name: `${field} on the page`, color: toOpaqueColor(palette[field], palette.bg_base) },
    { name: `${field} in a panel`, color: toOpaqueColor(palette[field], palette.bg_surface) },
  ])

  test('the palette of a built-in theme has a color for each field', () => {
    expect(fields.toSorted()).toEqual(COLOR_FIELDS.toSorted())
    for (const color of Object.values(palette)) expect(color).toMatch(/^#[\da-f]{6}([\da-f]{2})?$/)
  })

  test('a built-in theme causes no readability warning', () => {
    const theme = getActiveTheme({ theme_preset: preset }, THEME_DEFAULTS)
    expect(hasLowTextContrast(theme)).toBe(false)
  })

  // The pairs are functions so that they are computed inside the test. An error there fails one
  // case instead of the whole file.
  test.each<[what: string, pairs: () => Pair[]]>([
    [
      'text on any background',
      () => grounds.flatMap((ground) => anyText.map((text) => [text, palette[text], ground])),
    ],
    [
      'links on any background',
      () => grounds.map((ground) => ['a link', getLinkColor(palette), ground]),
    ],
    [
      'colored text on its tinted background',
      () =>
        getFieldsMatching(/^(status|cat)_[a-z]+$/).flatMap((text) =>
          grounds.map(({ name, color }) => {
            // The ground is already opaque here, so the tint is the second layer on top of the
            // page or panel.
            const tint = toOpaqueColor(palette[`${text}_bg` as ColorField], color)
            return [text, palette[text], { name: `its tint over ${name}`, color: tint }]
          }),
        ),
    ],
    [
      'text on the background with the matching name',
      () =>
        getFieldsMatching(/_text$/).map((text) => {
          const name = text.replace('_text', '_bg') as ColorField
          return [text, palette[text], { name, color: palette[name] }]
        }),
    ],
    [
      'text on filled buttons and badges',
      () =>
        getFieldsMatching(/^accent(_hover)?$|_strong$/).map((name) => {
          const text = name.startsWith('accent') ? 'accent_contrast' : 'bg_base'
          return [text, palette[text], { name, color: palette[name] }]
        }),
    ],
  ])('a built-in theme has enough contrast: %s', (_what, pairs) => {
    // A color whose contrast can't be computed counts as 0 and fails; exactly 4.5 passes.
    // Comparing the list with an empty one makes a failure name each unreadable pair.
    const unreadable = pairs()
      .map(([text, color, ground]) => ({
        pair: `${text} on ${ground.name}`,
        contrast: contrastRatio(color, ground.color) ?? 0,
      }))
      .filter(({ contrast }) => contrast < 4.5)
    expect(unreadable).toEqual([])
  })
})

type Pair = [text: string, color: string, ground: { name: string; color: string }]

/** The design tokens mix the color of links from two others. */
function getLinkColor(palette: Palette): string {
  // In "var(--qv-a) 70%, var(--qv-b)" the groups are "a", "70" and "b", so the first color gets
  // the share 0.7. Only the recipe comes from the tokens; both colors come from the palette under
  // test.
  const mix = /var\(--qv-([\w-]+)\) (\d+)%, var\(--qv-([\w-]+)\)/.exec(tokens['accent-text'] ?? '')
  const [, first = '', share, second = ''] = mix ?? []
  const color = (name: string) => palette[name.replaceAll('-', '_') as ColorField]
  return blendColors(color(first), Number(share) / 100, color(second))
}
