import { describe, expect, test } from 'vitest'
import { applyBrandKit } from './applyBrandKit.ts'
import { brandAssets, brandPalette, newBrandKit } from './brand.ts'
import { prunePrototypeLinks } from './links.ts'
import { newCreativeDocument, getPage, getPages, replacePage } from './pages.ts'
import { readDesign, readDesignSummaries } from './readDesign.ts'
import type { CreativeDocument, DesignElement } from './records.ts'
import { searchStarterArtwork } from './starterArtwork.ts'

const box = { name: '', x: 0, y: 0, width: 100, height: 100, fill: '#111111' }
const createRect = (id: string, part: Partial<DesignElement> = {}) =>
  ({ ...box, id, type: 'rect', ...part }) as DesignElement
const createText = (id: string, part: object = {}) =>
  ({ ...box, id, type: 'text', text: 'Dry by tonight', ...part }) as DesignElement

const createDesign = (part: Partial<CreativeDocument>) => ({ ...newCreativeDocument(), ...part })

test('getPages, getPage and replacePage treat the document itself as the first page', () => {
  const back = { title: 'Back', width: 5, height: 5, background: '#ffffff', elements: [] }
  const card = createDesign({ pages: [back] })
  expect(getPages(card)).toEqual([card, back])
  expect([getPage(card, 1), getPage(card, 2)]).toEqual([back, card])
  expect(replacePage(card, 0, { ...card, width: 7 })).toMatchObject({ width: 7, pages: [back] })
  expect(replacePage(card, 1, { ...back, width: 7 }).pages?.[0]?.width).toBe(7)
  expect(replacePage(card, 4, back)).toEqual(card)
})

test('prunePrototypeLinks only removes the links of deleted objects', () => {
  const link = (page: number, object_id: string) => ({
    screen: 's',
    page,
    object_id,
    target: 's',
    label: 'Go',
  })
  const back = { title: '', width: 5, height: 5, background: '', elements: [createRect('c')] }
  const before = createDesign({
    elements: [createRect('a'), createRect('b')],
    pages: [back],
    prototype: {
      start: 's',
      screens: [],
      links: [link(0, 'a'), link(0, 'b'), link(0, 'never'), link(1, 'c')],
    },
  })
  const after = { ...before, elements: [createRect('b')], pages: [] }
  expect(prunePrototypeLinks(before, after).prototype?.links).toEqual([
    link(0, 'b'),
    link(0, 'never'),
    link(1, 'c'),
  ])
  const moved = { ...before, title: 'Other' }
  expect(prunePrototypeLinks(before, moved)).toBe(moved)
})

test('brandPalette picks colors by their role, or by their position in the brand kit if no color has the role', () => {
  const dark = '#14243d'
  expect(brandPalette({ colors: [dark] })).toEqual({
    primary: dark,
    text: dark,
    accent: dark,
    background: '#ffffff',
  })
  const named = { hex: '#abcdef', name: '', role: 'text', pantone: '', cmyk: null, print_notes: '' }
  const kit = { ...newBrandKit(), library: { palette: [named as never] } }
  expect(brandPalette(kit)).toMatchObject({ primary: dark, text: '#abcdef', accent: '#bd653e' })
})

test('brandAssets also returns artwork from the older fields of a brand kit, without duplicates', () => {
  const kit = { ...newBrandKit(), logo_file_id: 12, asset_ids: [12, 15] }
  expect(brandAssets(kit).map(({ file_id, title }) => [file_id, title])).toEqual([
    [12, 'Primary logo'],
    [15, 'Brand artwork'],
  ])
})

describe('applyBrandKit', () => {
  const kit = { ...newBrandKit(), colors: ['#102030', '#e07000', '#fafafa'] }
  const apply = (elements: DesignElement[], part: Partial<CreativeDocument> = {}, brand = kit) =>
    applyBrandKit(createDesign({ elements, ...part }), brand)
  const getFills = ({ elements }: CreativeDocument) => elements.map(({ fill }) => fill)

  test('applying a brand kit replaces each color with the one that has the same role in the new kit', () => {
    const brand = { ...newBrandKit(), colors: ['#111111', '#222222', '#333333'] }
    const elements = ['#222222', '#f47d20', '#ffffff', '#333333', '#FFFFFF', '#123456']
    const result = apply(
      elements.map((fill, index) => createRect(`${index}`, { fill })),
      { brand },
    )
    expect(getFills(result)).toEqual([
      '#e07000',
      '#e07000',
      '#fafafa',
      '#fafafa',
      '#102030',
      '#102030',
    ])
    expect(result).toMatchObject({ background: '#fafafa', brand: kit })
  })

  test('applying a brand kit replaces colors of the previous kit by role, but keeps colors that the new kit also contains', () => {
    const sunny = { ...kit, colors: [...kit.colors, '#ffcc00'] }
    const elements = ['#ffcc00', '#abcdef', '#123456'].map((fill) => createRect(fill, { fill }))
    const result = applyBrandKit(createDesign({ elements }), sunny, {
      colors: ['#123456', '#abcdef'],
    })
    expect(getFills(result)).toEqual(['#ffcc00', '#e07000', '#102030'])
  })

  const createPaletteColor = (
    role: 'primary' | 'secondary' | 'accent' | 'background',
    hex: string,
  ) => ({
    hex,
    role,
    name: '',
    pantone: '',
    cmyk: null,
    print_notes: '',
  })
  const palette = [
    createPaletteColor('primary', '#102030'),
    createPaletteColor('secondary', '#20a0a0'),
    createPaletteColor('accent', '#e07000'),
    createPaletteColor('background', '#fafafa'),
  ]
  test.each([
    ['with the accent as its third color', palette.map(({ hex }) => hex), { palette }],
    ['with white text on a dark background', ['#ffffff', '#e07000', '#101010'], {}],
    ['with the default accent color as its primary color', ['#f47d20', '#14243d', '#ffffff'], {}],
  ])(
    'reapplying a brand kit %s gives a design the same colors as before, even if another kit was applied in between',
    (_, colors, library) => {
      const ownKit = { ...kit, colors, library }
      const first = apply(
        ['#f47d20', '#ffffff', '#123456'].map((fill) => createRect(fill, { fill })),
        {},
        ownKit,
      )
      expect(new Set(getFills(first)).size).toBe(3)
      expect(applyBrandKit(first, ownKit)).toEqual(first)
      const otherKit = { ...newBrandKit(), colors: ['#e07000', '#102030', '#fff8ec'] }
      const other = applyBrandKit(first, otherKit)
      expect(getFills(other)).toEqual(['#102030', '#fff8ec', '#e07000'])
      expect(applyBrandKit(other, ownKit)).toEqual(first)
    },
  )

  test('applying a brand kit chooses fonts by text size, and doesn’t change locked objects', () => {
    const locked = createText('c', { locked: true, fill: '#ffffff', font: 'Lato' })
    const { elements } = apply([
      createText('a', { font_size: 28, text_lines: ['old'], text_overflow: true }),
      createText('b', { font_size: 27.5 }),
      locked,
    ])
    expect(elements).toEqual([
      createText('a', { font_size: 28, fill: '#102030', font: 'Georgia' }),
      createText('b', { font_size: 27.5, fill: '#102030', font: 'Arial' }),
      locked,
    ])
  })

  const white = { fill: '#ffffff' }
  const photo = createRect('photo', { type: 'image', fill: '#ffffff' } as never)
  test.each<[string, DesignElement[], string]>([
    ['white on the page', [createText('t', white)], '#102030'],
    ['white on a dark box', [createRect('r'), createText('t', white)], '#fafafa'],
    [
      'white on a white box',
      [createRect('r'), createRect('s', white), createText('t', white)],
      '#102030',
    ],
    ['dark on a dark box', [createRect('r'), createText('t')], '#fafafa'],
    ['white on a photo', [photo, createText('t', white)], '#fafafa'],
    ['white beside a box', [createRect('r', { x: 60 }), createText('t', white)], '#102030'],
    [
      'white in a rotated box',
      [
        createRect('r', { x: 40, width: 20, height: 300, y: -100, rotation: 90 }),
        createText('t', white),
      ],
      '#fafafa',
    ],
    [
      'white in the corner of a circle',
      [createRect('r', { type: 'ellipse', x: 40, y: 40 } as never), createText('t', white)],
      '#102030',
    ],
    [
      'white on a hollow box',
      [createRect('r', { fill_enabled: false }), createText('t', white)],
      '#102030',
    ],
  ])('applying a brand kit keeps text legible: %s', (_what, elements, fill) => {
    expect(getFills(apply(elements)).at(-1)).toBe(fill)
  })

  test('applying a brand kit keeps text legible if the kit has a dark background or a single color', () => {
    const elements = [createText('a', white), createRect('r'), createText('b', white)]
    const dark = { ...kit, colors: ['#f0f0f0', '#e07000', '#101010'] }
    expect(getFills(apply(elements, {}, dark))).toEqual(['#f0f0f0', '#f0f0f0', '#101010'])
    const single = { ...kit, colors: ['#102030'] }
    expect(getFills(apply(elements, {}, single))).toEqual(['#102030', '#102030', '#ffffff'])
  })
})

test.each([
  ['', 41],
  ['  spring   HOLIDAY ', 1],
  ['4th', 1],
  ['profit community', 2],
  ['spaceship', 0],
])('searching for "%s" finds %i stock pictures', (search, count) => {
  expect(searchStarterArtwork(search)).toHaveLength(count)
})

describe('readDesign', () => {
  const flyer = createDesign({
    elements: [createText('a', { opacity: 0.5, future: [1] }), createRect('b', { border: null })],
    pages: [],
    motion: null,
  })

  test('readDesign keeps a valid document unchanged, including unknown fields', () => {
    const document = { ...flyer, next: 1 }
    const read = readDesign({ id: '4', revision: 2, archived: '0', document })
    expect(read).toEqual({ id: 4, revision: 2, archived: false, document: { ...flyer, next: 1 } })
  })

  test('readDesign accepts a mockup without elements, and readDesignSummaries reads "0" as false', () => {
    const mockup = { schema: 'qv_creative_v1', title: 'Roof calculator', interactive: {} }
    expect(readDesign({ id: 4, document: mockup })?.document).toMatchObject({
      ...mockup,
      elements: [],
    })
    expect(readDesignSummaries([{ id: 4, has_interactive: '0' }])).toMatchObject([
      { has_interactive: false },
    ])
  })

  test('readDesign repairs a document with invalid fields', () => {
    const elements = [
      { type: 'path', path: { points: [null, [0, 1]] }, x: null, opacity: 'half' },
      { id: 'g', type: 'rect', fill_gradient: {}, effects: 3, text_colors: null },
      null,
      {
        type: 'rect',
        border: { color: '#ff0000', width: null },
        animation: { mode: 'custom', start: 'half', from: { x: null, y: 4 } },
        fill_gradient: { type: 'linear', stops: [{ color: '#ff0000' }] },
      },
    ]
    const broken = { schema: 'qv_creative_v1', elements, pages: [null], prototype: {}, brand: {} }
    const read = readDesign({ id: 4, document: broken })
    expect(read?.document).toMatchObject({
      title: '',
      width: 1080,
      brand: { colors: [], asset_ids: [] },
      pages: [{ width: 1080, background: '#ffffff', elements: [] }],
      elements: [
        { id: 'object-1', name: '', x: 0, width: 1, path: { points: [[0, 1]], closed: false } },
        { id: 'g', type: 'rect' },
        {
          border: { color: '#ff0000' },
          animation: { mode: 'custom', from: { y: 4 } },
          fill_gradient: { angle: 0, stops: [{ offset: 0, color: '#ff0000', opacity: 1 }] },
        },
      ],
    })
    expect(JSON.stringify(read)).not.toMatch(/half|effects|text_colors|prototype/)
    expect(read?.document.elements[1]).not.toHaveProperty('fill_gradient')
  })

  test.each([null, {}, { id: 4 }, { id: 4, document: { schema: 'other', elements: [] } }])(
    'readDesign returns null for %j',
    (answer) => expect(readDesign(answer)).toBeNull(),
  )
})
