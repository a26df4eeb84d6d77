import { afterAll, describe, expect, test, vi } from 'vitest'
import { newCreativeDocument } from '../../document/pages.ts'
import type { CreativeDocument, DesignElement } from '../../document/records.ts'
import type { StudioCore } from '../../panel/createStudio.ts'
import { deleteSelection, moveSelection, selectAll } from '../canvas/actions.ts'
import { newsOf, seenOf } from '../canvas/news.ts'
import { pickArtwork, placeLibraryArtwork } from './artwork.ts'
import { createDesignSession } from './createDesignSession.ts'
import { addObjects, changeObject, changeObjects, selectedObject, shownPage } from './objects.ts'
import { addPage, canRemovePage } from './pages.ts'
import { selectObject } from './selection.ts'

// Focusing the canvas waits for the next frame, which doesn't exist in Node.
vi.stubGlobal('requestAnimationFrame', () => 0)
afterAll(() => void vi.unstubAllGlobals())

const box = (id: string, more: object = {}): DesignElement => ({
  ...{ id, type: 'rect', name: id, x: 0, y: 0, width: 10, height: 10, fill: '#000000' },
  ...more,
})

const drawing = (...elements: DesignElement[]): CreativeDocument => ({
  ...newCreativeDocument(),
  elements,
})

function open(document: CreativeDocument, onLinksRemoved?: () => void) {
  const design = createDesignSession(onLinksRemoved)
  design.open({ saved: { id: 1, revision: 1, document } })
  return design
}

const title = (design: ReturnType<typeof open>) => design.getState().document?.title

describe('undo and redo', () => {
  test('keep 30 steps, combine quick typing into one step, and drop redo steps after a new change', () => {
    vi.useFakeTimers()
    const design = open(drawing(box('a')))
    const say = (text: string, name?: string) =>
      design.change({ ...design.getState().document!, title: text }, name)
    for (let count = 1; count <= 31; count++) say(`${count}`)
    for (const word of ['R', 'Ro', 'Roof']) say(word, 'title')
    expect(design.getState().steps?.past).toHaveLength(30)
    design.undo()
    expect(title(design)).toBe('31')
    design.redo()
    expect(title(design)).toBe('Roof')
    vi.advanceTimersByTime(2000)
    say('Roofs', 'title')
    design.undo()
    expect(title(design)).toBe('Roof')
    say('Gutters')
    design.redo()
    expect(title(design)).toBe('Gutters')
    const { steps } = design.getState()
    say('Gutters')
    expect(design.getState().steps).toBe(steps)
    vi.useRealTimers()
  })

  test('deleting an object removes its prototype links, and undo restores them', () => {
    const told = vi.fn()
    const links = [{ screen: 's', page: 0, object_id: 'a', target: 's', label: '' }]
    const document = {
      ...drawing(box('a'), box('b')),
      prototype: { start: 's', screens: [], links },
    }
    const design = open(document, told)
    design.change({ ...document, elements: [box('b')] })
    expect(design.getState().document?.prototype?.links).toEqual([])
    expect(told).toHaveBeenCalledOnce()
    design.undo()
    expect(design.getState().document).toBe(document)
  })
})

test('updating the saved design replaces the mockup of the draft, and undo keeps the new one', () => {
  const page = (html: string) => ({ ...drawing(box('a')), interactive: { html } })
  const design = open(page('old'))
  design.change({ ...page('old'), title: 'Flyer' })
  design.updateSaved({ id: 1, revision: 2, document: page('new') })
  expect(design.getState().document).toEqual({ ...page('new'), title: 'Flyer' })
  design.undo()
  expect(design.getState()).toMatchObject({ document: page('new'), dirty: false })
})

describe('selection', () => {
  const group = { group_id: 'g' }
  const design = open(drawing(box('a', group), box('b', group), box('c', { locked: true })))
  test.each([
    { press: 'a', adds: false, selected: ['a', 'b'], pane: 'Object' },
    { press: 'c', adds: true, selected: ['a', 'b', 'c'], pane: 'Object' },
    { press: 'b', adds: true, selected: ['c'], pane: 'Object' },
    { press: null, adds: true, selected: [], pane: 'Canvas' },
  ])('clicking $press with adds=$adds', ({ press, adds, selected, pane }) => {
    selectObject(design, press, { adds })
    expect(design.getState()).toMatchObject({ selected, pane })
  })

  test('changes skip protected objects, and deleted objects are deselected', () => {
    design.select(['a', 'c'])
    changeObjects(design, (object) => ({ ...object, fill: '#ffffff' }))
    expect(shownPage(design.getState())?.elements.map(({ fill }) => fill)).toEqual([
      '#ffffff',
      '#000000',
      '#000000',
    ])
    design.change({ ...design.getState().document!, elements: [box('a')] })
    expect(design.getState().selected).toEqual(['a'])
    changeObject(design, { x: 5 }, 'x')
    expect(selectedObject(design.getState())?.x).toBe(5)
  })
})

describe('gestures', () => {
  const start = () => {
    const document = drawing(box('a'))
    const design = open(document)
    design.select(['a'])
    design.beginGesture({
      end: () => changeObject(design, { x: selectedObject(design.getState())?.x }),
      cancel: () => {},
    })
    design.showLive([box('a', { x: 40 })])
    return { design, document }
  }
  const left = (design: ReturnType<typeof open>) => shownPage(design.getState())?.elements[0]?.x

  test('change the document once, at the end, and any other action ends them', () => {
    const { design, document } = start()
    expect(selectedObject(design.getState())?.x).toBe(40)
    expect(design.getState().document).toBe(document)
    design.showSection('Versions')
    expect(left(design)).toBe(40)
    expect(design.getState()).toMatchObject({ gesture: null, live: new Map() })
    design.undo()
    expect(left(design)).toBe(0)
  })

  test('leave the document unchanged if they are canceled', () => {
    const { design, document } = start()
    design.cancelGesture()
    expect(design.getState()).toMatchObject({ document, dirty: false, live: new Map() })
  })
})

test('opening another design keeps the canvas options', () => {
  const design = open(drawing())
  design.setOptions({ closesPaths: false })
  design.setFitScale(0.5)
  design.setEdgeGap(40)
  design.open({ saved: { id: 2, revision: 1, document: drawing() } })
  expect(design.getState()).toMatchObject({ closesPaths: false, fitScale: 0.5, edgeGap: 40 })
})

test('a design can have 12 pages, and its first page can’t be removed', () => {
  const design = open(drawing(box('a', { group_id: 'g' }), box('b', { group_id: 'g' })))
  addPage(design, { copies: true })
  const copy = shownPage(design.getState())!
  expect(copy.title).toBe('Untitled design copy')
  const [one, other] = copy.elements
  expect(one?.group_id).toBe(other?.group_id)
  expect([one?.group_id, one?.id]).not.toContain('g')
  for (let count = 0; count < 12; count++) addPage(design)
  const { document, page } = design.getState()
  expect([document?.pages?.length, page, document?.pages?.at(-1)?.title]).toEqual([
    11,
    11,
    'Page 12',
  ])
  expect(canRemovePage(design.getState())).toBe(true)
  design.showPage(0)
  expect(canRemovePage(design.getState())).toBe(false)
  // Undo removes the current page, so the first one is displayed.
  design.showPage(11)
  design.undo()
  expect(design.getState().page).toBe(0)
})

test('a chosen picture replaces its target object, unless that has changed in the meantime', () => {
  const design = open(drawing(box('a', { type: 'ellipse', fill_enabled: false }), box('b')))
  const studio = { design, isBusy: () => false, toast: () => {} } as unknown as StudioCore
  const [disc, square] = shownPage(design.getState())!.elements
  pickArtwork(design, disc)
  placeLibraryArtwork(studio, { id: 7 })
  expect(selectedObject(design.getState())).toEqual({
    ...box('a', { type: 'image', file_id: 7, radius: 4096, image_fit: 'cover' }),
    ...{ crop_x: 0.5, crop_y: 0.5, crop_zoom: 1 },
  })
  pickArtwork(design, square)
  changeObjects(design, (object) => ({ ...object, locked: true }), { ids: ['b'] })
  expect(() => placeLibraryArtwork(studio, { id: 7 })).toThrow('changed or is protected')
  pickArtwork(design)
  placeLibraryArtwork(studio, { id: 8, name: 'House.webp' })
  expect(selectedObject(design.getState())).toMatchObject({ name: 'House.webp', file_id: 8 })
  expect(design.getState().picking).toBeNull()
})

test('an unfinished pen path survives a save and a refresh, but not a change of the page', () => {
  const design = open(drawing(box('a')))
  const drawn = { points: [[1, 2]] as [number, number][], handles: [] }
  design.pickTool('pen')
  design.changeSketch({ drawn })
  const document = drawing(box('b'))
  design.finishSave({ id: 1, revision: 2, document }, document)
  design.open({ saved: { id: 1, revision: 3, document: drawing(box('c')) } })
  expect(design.getState()).toMatchObject({ tool: 'pen', drawn })
  addPage(design)
  expect(design.getState()).toMatchObject({ tool: 'select', drawn: null })
})

test('screen readers announce changes to the objects on the canvas', () => {
  const design = open(drawing(box('Headline'), box('Roof'), box('Sky', { locked: true })))
  const hear = (act: () => void) => {
    const before = seenOf(design.getState())
    act()
    return newsOf(before, seenOf(design.getState()))
  }
  const steps: [act: () => void, news: string | null][] = [
    [() => selectObject(design, 'Headline'), 'Headline selected'],
    [() => moveSelection(design, { x: 10, y: 1 }, 'move'), 'Headline at 10, 1'],
    [() => changeObject(design, { fill: '#ffffff' }), null],
    [() => deleteSelection(design), 'Headline deleted. Undo brings it back.'],
    [() => design.undo(), 'Headline added'],
    [() => design.redo(), 'Headline deleted. Undo brings it back.'],
    [() => addObjects(design, [box('Text')]), 'Text added'],
    [() => design.undo(), 'Text deleted. Redo brings it back.'],
    [() => selectAll(design), '2 objects selected'],
    [() => deleteSelection(design), null],
    [() => design.select([]), 'Nothing selected'],
    [() => addPage(design), null],
  ]
  for (const [act, news] of steps) expect(hear(act)).toBe(news)
})
