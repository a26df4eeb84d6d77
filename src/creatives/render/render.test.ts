import { createElement } from 'react'
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'
import { newCreativeDocument } from '../document/pages.ts'
import type { DesignElement, TextElement } from '../document/records.ts'
import { CreativeCardArt } from './CreativeCardArt.tsx'
import { wrapTextLines } from './lines.ts'

const box = { id: 'a', name: '', x: 10, y: 20, width: 100, height: 50, fill: '#123456' }
const text = (facts: Partial<TextElement>): TextElement => ({
  ...box,
  type: 'text',
  text: '',
  wrap: true,
  ...facts,
})

test.each<[string, Partial<TextElement>, string[]]>([
  ['at the last space that fits', { text: 'dry by tonight', width: 8 }, ['dry by', 'tonight']],
  ['between letters of a long word', { text: 'gutterguard', width: 4 }, ['gutt', 'ergu', 'ard']],
  ['never after a space that begins it', { text: ' roofing', width: 4 }, [' roo', 'fing']],
  ['a letter wider than the box stands alone', { text: 'ab', width: 0 }, ['a', 'b']],
  ['an empty paragraph is a line', { text: 'a\n\nb', width: 9 }, ['a', '', 'b']],
  [
    'without wrapping at its own breaks alone',
    { text: 'a b\nc', width: 1, wrap: false },
    ['a b', 'c'],
  ],
  ['as the service has broken it', { text: 'a b', text_lines: ['x'] }, ['x']],
])('a text breaks: %s', (_name, facts, lines) => {
  expect(wrapTextLines(text(facts), () => (line) => Array.from(line).length)).toEqual(lines)
})

test('a page is drawn without a browser, each object around its own origin', () => {
  const elements: DesignElement[] = [
    { ...box, type: 'rect', rotation: 45, opacity: 0.5 },
    { ...text({ text: 'Dry <b>', font: 'Lato"; fill: red', align: 'center' }), id: 'b' },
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
