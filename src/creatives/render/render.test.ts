import { createElement } from 'react'
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'
import { defaultEffect } from '../document/effects.ts'
import { newCreativeDocument } from '../document/pages.ts'
import type { DesignElement, TextElement } from '../document/records.ts'
import { CreativeCardArt } from './CreativeCardArt.tsx'
import { remapColors, setColorRange } from '../document/textColorRuns.ts'
import { wrapTextLines } from './lines.ts'
import { fitTextToBox } from './textFit.ts'
import { lineColorRuns } from './textRuns.ts'

const box = { id: 'a', name: '', x: 10, y: 20, width: 100, height: 50, fill: '#123456' }
const createText = (facts: Partial<TextElement>): TextElement => ({
  ...box,
  type: 'text',
  text: '',
  wrap: true,
  ...facts,
})

test.each<[string, Partial<TextElement>, string[]]>([
  ['at the last space that fits', { text: 'dry by tonight', width: 8 }, ['dry by', 'tonight']],
  ['between letters of a long word', { text: 'gutterguard', width: 4 }, ['gutt', 'ergu', 'ard']],
  ['not at a space at the start of a line', { text: ' roofing', width: 4 }, [' roo', 'fing']],
  ['a letter wider than the box gets its own line', { text: 'ab', width: 0 }, ['a', 'b']],
  ['an empty paragraph is a line', { text: 'a\n\nb', width: 9 }, ['a', '', 'b']],
  [
    'without wrapping, only at line breaks in the text',
    { text: 'a b\nc', width: 1, wrap: false },
    ['a b', 'c'],
  ],
  ['lines from the service are used as they are', { text: 'a b', text_lines: ['x'] }, ['x']],
])('line breaks in a text object: %s', (_name, facts, lines) => {
  expect(wrapTextLines(createText(facts), () => (line) => Array.from(line).length)).toEqual(lines)
})

test('the objects of a design page are rendered as SVG with the right position, rotation and escaped text', () => {
  const elements: DesignElement[] = [
    { ...box, type: 'rect', rotation: 45, opacity: 0.5 },
    { ...createText({ text: 'Dry <b>', font: 'Lato"; fill: red', align: 'center' }), id: 'b' },
    {
      ...box,
      id: 'c',
      type: 'image',
      image: { data_uri: 'data:image/png;base64,AA', width: 2, height: 2 },
    },
    {
      ...box,
      id: 'd',
      type: 'path',
      path: {
        points: [
          [0, 0],
          [1, 0],
          [1, 1],
        ],
        closed: true,
        stroke: '#000000',
        stroke_width: 2,
      },
    },
  ]
  const page = { ...newCreativeDocument(), elements }
  const drawn = renderToStaticMarkup(createElement(CreativeCardArt, { page }))
  expect(drawn).toContain('<g transform="translate(10 20) rotate(45 50 25)" opacity="0.5"><rect')
  expect(drawn).toContain('<tspan x="50" y="24">Dry &lt;b&gt;</tspan>')
  expect(drawn).toContain('font-family="&quot;Lato; fill: red&quot;, sans-serif"')
  expect(drawn).toContain('x="25" y="0" width="50" height="50"')
  expect(drawn).toContain('d="M0 0L100 0L100 50L0 0Z"')
})

test('the largest font size at which a long text fits into its box is found with few measurements', () => {
  const long = 'Winter leaves its marks on shingles, flashing and gutters. '.repeat(68)
  let measureCount = 0
  const measure =
    ({ font_size = 24 }: TextElement) =>
    (line: string) => {
      measureCount++
      return Array.from(line).length * font_size * 0.5
    }
  const given = createText({ text: long, width: 600, height: 600, font_size: 400 })
  const fitted = fitTextToBox(given, measure)
  const fits = (font_size: number) =>
    font_size * (1 + 1.2 * (wrapTextLines({ ...given, font_size }, measure).length - 1)) <= 600.01
  expect([fits(fitted.font_size!), fits(fitted.font_size! + 1)]).toEqual([true, false])
  expect(measureCount).toBeLessThan(20_000)
  expect(fitTextToBox(createText({ text: long, height: 10 }), measure).font_size).toBe(5)
  expect(fitTextToBox(createText({ text: 'Dry', wrap: false }), measure)).toMatchObject({
    wrap: true,
  })
})

test('letters keep their colors after line breaks and edits, and an emoji counts as one letter', () => {
  const runs = setColorRange('🏠 dry by noon', [], 2, 5, '#ff0000')
  expect(runs).toEqual([{ start: 2, end: 5, color: '#ff0000' }])
  const fill = '#000000'
  const colored = { text: '🏠 dry by noon', text_colors: runs, fill }
  expect(lineColorRuns(colored, ['🏠 dry', 'by noon', 'stale'])).toEqual([
    [
      { text: '🏠 ', color: fill },
      { text: 'dry', color: '#ff0000' },
    ],
    [{ text: 'by noon', color: fill }],
    [{ text: 'stale', color: fill }],
  ])
  expect(remapColors('🏠 dry by noon', 'Our 🏠 dry by one', runs)).toEqual([])
  expect(remapColors('🏠 dry by noon', '🏠 dry at noon', runs)).toEqual(runs)
  expect(remapColors('🏠 dry by noon', 'A 🏠 dry by noon', runs)).toEqual([
    { start: 4, end: 7, color: '#ff0000' },
  ])
  expect(setColorRange('dry', [{ start: 0, end: 3, color: fill }], 1, 2, null)).toHaveLength(2)
})

test('the shadow of a horizontal line isn’t cut off', () => {
  const shadow = { ...defaultEffect('shadow'), blur: 10 }
  const path = { closed: false, stroke: '#123456', stroke_width: 4 }
  const line: DesignElement = {
    ...{ ...box, height: 1, type: 'path', effects: shadow },
    path: {
      ...path,
      points: [
        [0, 0],
        [1, 0],
      ],
    },
  }
  const page = { ...newCreativeDocument(), elements: [line] }
  const drawn = renderToStaticMarkup(createElement(CreativeCardArt, { page }))
  expect(drawn).toMatch(/filterUnits="userSpaceOnUse" x="-37" y="-38" width="174" height="77"/)
})
