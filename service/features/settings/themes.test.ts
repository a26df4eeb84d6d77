import { readFileSync } from 'node:fs'
import { describe, expect, test } from 'vitest'
import { contrastRatio } from '../../../src/lib/colours.ts'
import {
  COLOUR_FIELDS,
  type ColourField,
} from '../../../src/settings/appearance/theme/colourFields.ts'
import {
  hasLowTextContrast,
  getActiveTheme,
} from '../../../src/settings/appearance/theme/themeVariables.ts'
import { blendColors, toOpaqueColor } from './colourMixing.ts'
import { getSampleAppearance, THEME_DEFAULTS, createThemeCss } from './themeCss.ts'
import { PALETTES, type Palette } from './themes.ts'

const getVariables = (css: string) =>
  Object.fromEntries(
    [...css.matchAll(/--qv-([\w-]+):\s*([^;]+);/g)].map(([, name, value]) => [name, value]),
  ) as Record<string, string>

const tokens = getVariables(readFileSync('src/kit/styles/tokens.css', 'utf8'))

test('the app looks the same before and after the classic theme has loaded', () => {
  const theme = getVariables(
    createThemeCss(getSampleAppearance({ preset: 'classic', shape: 'rounded' })),
  )
  expect(tokens).toMatchObject(theme)
})

describe.each(Object.entries(PALETTES))('the theme %s', (preset, palette) => {
  const fields = Object.keys(palette) as ColourField[]
  const getFieldsMatching = (pattern: RegExp) => fields.filter((field) => pattern.test(field))
  const anyText = getFieldsMatching(/^(text|status|cat)_[a-z]+$/)
  const grounds = getFieldsMatching(
    /^(bg_\w+|card_bg|nav_container|accent_(tint|subtle)|overlay_\w+|input_field\w*)$/,
  ).flatMap((field) => [
    { name: `${field} on the page`, colour: toOpaqueColor(palette[field], palette.bg_base) },
    { name: `${field} in a panel`, colour: toOpaqueColor(palette[field], palette.bg_surface) },
  ])

  test('the palette of a built-in theme has a color for each field', () => {
    expect(fields.toSorted()).toEqual(COLOUR_FIELDS.toSorted())
    for (const colour of Object.values(palette))
      expect(colour).toMatch(/^#[\da-f]{6}([\da-f]{2})?$/)
  })

  test('a built-in theme causes no readability warning', () => {
    const theme = getActiveTheme({ theme_preset: preset }, THEME_DEFAULTS)
    expect(hasLowTextContrast(theme)).toBe(false)
  })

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
          grounds.map(({ name, colour }) => {
            const tint = toOpaqueColor(palette[`${text}_bg` as ColourField], colour)
            return [text, palette[text], { name: `its tint over ${name}`, colour: tint }]
          }),
        ),
    ],
    [
      'text on the background with the matching name',
      () =>
        getFieldsMatching(/_text$/).map((text) => {
          const name = text.replace('_text', '_bg') as ColourField
          return [text, palette[text], { name, colour: palette[name] }]
        }),
    ],
    [
      'text on filled buttons and badges',
      () =>
        getFieldsMatching(/^accent(_hover)?$|_strong$/).map((name) => {
          const text = name.startsWith('accent') ? 'accent_contrast' : 'bg_base'
          return [text, palette[text], { name, colour: palette[name] }]
        }),
    ],
  ])('a built-in theme has enough contrast: %s', (_what, pairs) => {
    const unreadable = pairs()
      .map(([text, colour, ground]) => ({
        pair: `${text} on ${ground.name}`,
        contrast: contrastRatio(colour, ground.colour) ?? 0,
      }))
      .filter(({ contrast }) => contrast < 4.5)
    expect(unreadable).toEqual([])
  })
})

type Pair = [text: string, colour: string, ground: { name: string; colour: string }]

/** The design tokens mix the color of links from two others. */
function getLinkColor(palette: Palette): string {
  const mix = /var\(--qv-([\w-]+)\) (\d+)%, var\(--qv-([\w-]+)\)/.exec(tokens['accent-text'] ?? '')
  const [, first = '', share, second = ''] = mix ?? []
  const colour = (name: string) => palette[name.replaceAll('-', '_') as ColourField]
  return blendColors(colour(first), Number(share) / 100, colour(second))
}
