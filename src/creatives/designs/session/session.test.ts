/*
 * Checks the design session through its calls and the state they leave: undo history, selection,
 * gestures, pages, picture replacement, the pen path and announcements. A test usually builds a
 * small document from `createRect` and `createDocument`, opens it with `openDesign`, acts on the
 * session and compares `getState()`. The tests in the `selection` group share one session and
 * depend on their order, while the others build their own. Where `toBe` is used on a document or
 * on the history, object identity matters, not just equal content.
 */
import { afterAll, describe, expect, test, vi } from 'vitest'
import { newCreativeDocument } from '../../document/pages.ts'
import type { CreativeDocument, DesignElement } from '../../document/records.ts'
import type { StudioCore } from '../../panel/createStudioCore.ts'
import { deleteSelectedObjects, moveSelectedObjects, selectAllObjects } from '../canvas/actions.ts'
import {
  getCanvasChangeAnnouncement,
  getCanvasStateForAnnouncements,
} from '../canvas/announcements.ts'
import { openArtworkPicker, placeLibraryArtwork } from './artwork.ts'
import { createDesignSession } from './createDesignSession.ts'
import {
  insertAndSelectObjects,
  changeLastSelectedObject,
  changeObjects,
  changeSelectedObjects,
  getLastSelectedObjectWithDragChanges,
  getCurrentPage,
} from './objects.ts'
import { addPage, canRemovePage } from './pages.ts'
import { selectObjectWithGroup } from './selection.ts'

// `focusCanvas` needs `requestAnimationFrame`, which doesn't exist in Node.
vi.stubGlobal('requestAnimationFrame', () => 0)
// `void` keeps the return value of `unstubAllGlobals` away from Vitest, so the hook returns
// nothing.
afterAll(() => void vi.unstubAllGlobals())

/**
 * `more` is spread last, so it overrides the defaults, even `type`. The name equals the id, which
 * is why the announcement test can expect texts such as "Headline selected".
 */
const createRect = (id: string, more: object = {}): DesignElement => ({
  ...{ id, type: 'rect', name: id, x: 0, y: 0, width: 10, height: 10, fill: '#000000' },
  ...more,
})

/**
 * Puts the elements on the first page, which is the document itself; further pages are in `pages`.
 */
const createDocument = (...elements: DesignElement[]): CreativeDocument => ({
  ...newCreativeDocument(),
  elements,
})

/**
 * Opens the document as id 1, revision 1, in a new session. The document isn't copied here, so a
 * test can later check with `toBe` that the session still holds the same object.
 */
function openDesign(document: CreativeDocument, onLinksRemoved?: () => void) {
  const design = createDesignSession(onLinksRemoved)
  design.open({ saved: { id: 1, revision: 1, document } })
  return design
}

const getTitle = (design: ReturnType<typeof openDesign>) => design.getState().document?.title

describe('undo and redo', () => {
  test('undo keeps 30 steps, combines quick typing into one step, and drops redo steps after a new change', () => {
    // Typing is combined depending on time, so the test controls the clock itself.
    vi.useFakeTimers()
    const design = openDesign(createDocument(createRect('a')))
    // Without `undoStep`, each call is a step of its own. Calls in quick succession with the same
    // `undoStep` are combined.
    const setText = (text: string, undoStep?: string) =>
      design.change({ ...design.getState().document!, title: text }, { undoStep })
    // These 31 changes and the one combined step for "Roof" make 32 steps, so the two oldest must
    // be dropped to keep 30.
    for (let count = 1; count <= 31; count++) setText(`${count}`)
    for (const word of ['R', 'Ro', 'Roof']) setText(word, 'title')
    expect(design.getState().undoHistory?.past).toHaveLength(30)
    // A single undo goes from "Roof" back to "31" and skips "R" and "Ro", because the three words
    // share a step.
    design.undo()
    expect(getTitle(design)).toBe('31')
    design.redo()
    expect(getTitle(design)).toBe('Roof')
    // After the undo, the redo and a pause of two seconds, typing with the same key starts a new
    // step. The next undo therefore stops at "Roof" instead of going back to "31".
    vi.advanceTimersByTime(2000)
    setText('Roofs', 'title')
    design.undo()
    expect(getTitle(design)).toBe('Roof')
    // This change follows an undo, so it drops "Roofs" from the redo steps and the redo below has
    // nothing to do.
    setText('Gutters')
    design.redo()
    expect(getTitle(design)).toBe('Gutters')
    // `setText` builds a new document object even if the title is the same. The session has to
    // notice that the content is equal and keep the very same history object.
    const { undoHistory: steps } = design.getState()
    setText('Gutters')
    expect(design.getState().undoHistory).toBe(steps)
    vi.useRealTimers()
  })

  test('deleting an object removes its prototype links, and undo restores them', () => {
    const onLinksRemoved = vi.fn()
    const links = [{ screen: 's', page: 0, object_id: 'a', target: 's', label: '' }]
    const document = {
      ...createDocument(createRect('a'), createRect('b')),
      prototype: { start: 's', screens: [], links },
    }
    const design = openDesign(document, onLinksRemoved)
    // The changed document still contains the link to "a". The session itself has to remove it,
    // since its object is gone, and report that once.
    design.change({ ...document, elements: [createRect('b')] })
    expect(design.getState().document?.prototype?.links).toEqual([])
    expect(onLinksRemoved).toHaveBeenCalledOnce()
    design.undo()
    // Undo brings back the original document object, so the link returns together with the object.
    expect(design.getState().document).toBe(document)
  })
})

test('a clickable mockup that was changed elsewhere is also updated in a design with unsaved changes, and undo doesn’t bring back the old mockup', () => {
  const page = (html: string) => ({ ...createDocument(createRect('a')), interactive: { html } })
  const design = openDesign(page('old'))
  // This makes the design dirty with a changed title, while its mockup is still the one from
  // revision 1.
  design.change({ ...page('old'), title: 'Flyer' })
  // The title from the draft stays, but the mockup is taken from revision 2.
  design.updateSavedDesignAndMockup({ id: 1, revision: 2, document: page('new') })
  expect(design.getState().document).toEqual({ ...page('new'), title: 'Flyer' })
  // The earlier document in the history must have received the new mockup too. Undo then leads to
  // exactly what is saved as revision 2, so `dirty` becomes false.
  design.undo()
  expect(design.getState()).toMatchObject({ document: page('new'), dirty: false })
})

describe('selection', () => {
  const group = { group_id: 'g' }
  // Shared by the tests below, so the selection carries over from one to the next.
  const design = openDesign(
    createDocument(
      createRect('a', group),
      createRect('b', group),
      createRect('c', { locked: true }),
    ),
  )
  // The rows build on each other. Pressing "a" selects its whole group, toggling "c" adds it, and
  // toggling "b" removes both "a" and "b", which leaves "c". Pressing no object clears the
  // selection even if `toggles` is true.
  test.each([
    { press: 'a', toggles: false, selected: ['a', 'b'], pane: 'Object' },
    { press: 'c', toggles: true, selected: ['a', 'b', 'c'], pane: 'Object' },
    { press: 'b', toggles: true, selected: ['c'], pane: 'Object' },
    { press: null, toggles: true, selected: [], pane: 'Canvas' },
  ])(
    'canvas selection: clicking object $press with toggles=$toggles selects $selected',
    ({ press, toggles, selected, pane }) => {
      selectObjectWithGroup(design, press, { toggles })
      expect(design.getState()).toMatchObject({ selected, pane })
    },
  )

  test('changes skip protected objects, and deleted objects are deselected', () => {
    // `select` takes the ids as they are, without adding the rest of a group. So "b" keeps its
    // fill because it isn't selected, and "c" keeps its fill because it's locked.
    design.select(['a', 'c'])
    changeSelectedObjects(design, (object) => ({ ...object, fill: '#ffffff' }))
    expect(getCurrentPage(design.getState())?.elements.map(({ fill }) => fill)).toEqual([
      '#ffffff',
      '#000000',
      '#000000',
    ])
    // The new document no longer has "c", so its id must leave the selection while "a" stays.
    design.change({ ...design.getState().document!, elements: [createRect('a')] })
    expect(design.getState().selected).toEqual(['a'])
    changeLastSelectedObject(design, { x: 5 }, { undoStep: 'x' })
    expect(getLastSelectedObjectWithDragChanges(design.getState())?.x).toBe(5)
  })
})

describe('gestures', () => {
  // Starts a drag that has moved "a" from x 0 to x 40 on the screen but hasn't been written to the
  // document yet.
  const startDrag = () => {
    const document = createDocument(createRect('a'))
    const design = openDesign(document)
    design.select(['a'])
    design.beginGesture({
      // Reads the position at the moment the gesture ends, so the live objects must still be there
      // when the session calls this. Otherwise, it would write the old x of 0.
      end: () =>
        changeLastSelectedObject(design, {
          x: getLastSelectedObjectWithDragChanges(design.getState())?.x,
        }),
      cancel: () => {},
    })
    // Live objects are displayed in place of those in the document, which stays the same object
    // during the drag.
    design.showLiveObjects([createRect('a', { x: 40 })])
    return { design, document }
  }
  const getFirstObjectX = (design: ReturnType<typeof openDesign>) =>
    getCurrentPage(design.getState())?.elements[0]?.x

  test('dragging an object changes the document only once, when the drag ends or another action starts', () => {
    const { design, document } = startDrag()
    expect(getLastSelectedObjectWithDragChanges(design.getState())?.x).toBe(40)
    expect(design.getState().document).toBe(document)
    // Showing another section counts as another action, so the session ends the gesture first and
    // the x of 40 gets into the document.
    design.showSection('Versions')
    expect(getFirstObjectX(design)).toBe(40)
    expect(design.getState()).toMatchObject({ gesture: null, liveObjects: new Map() })
    // The whole drag is one undo step, from 40 straight back to 0.
    design.undo()
    expect(getFirstObjectX(design)).toBe(0)
  })

  test('canceling a drag on the canvas leaves the document unchanged', () => {
    const { design, document } = startDrag()
    design.cancelGesture()
    expect(design.getState()).toMatchObject({ document, dirty: false, liveObjects: new Map() })
  })
})

test('opening another design keeps the canvas options', () => {
  const design = openDesign(createDocument())
  design.setOptions({ closesPaths: false })
  design.setFitScale(0.5)
  design.setEdgeGap(40)
  // The id differs from the one that `openDesign` uses, so this switches to another design instead
  // of refreshing the same one.
  design.open({ saved: { id: 2, revision: 1, document: createDocument() } })
  expect(design.getState()).toMatchObject({ closesPaths: false, fitScale: 0.5, edgeGap: 40 })
})

test('a design can have 12 pages, and its first page can’t be removed', () => {
  const design = openDesign(
    createDocument(createRect('a', { group_id: 'g' }), createRect('b', { group_id: 'g' })),
  )
  addPage(design, { copies: true })
  const copy = getCurrentPage(design.getState())!
  expect(copy.title).toBe('Untitled design copy')
  // The copies stay grouped with each other, but under a new group id, so they don't belong to the
  // group on the first page.
  const [firstCopy, other] = copy.elements
  expect(firstCopy?.group_id).toBe(other?.group_id)
  expect([firstCopy?.group_id, firstCopy?.id]).not.toContain('g')
  // Two pages exist already, so the first 10 of these 12 calls reach the limit and the last two
  // add nothing. `pages` then has 11 entries, because the first page isn't among them, and the
  // last page has the index 11.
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

test('a picture that was chosen for an object replaces it, unless the object has changed in the meantime', () => {
  const design = openDesign(
    createDocument(createRect('a', { type: 'ellipse', fill_enabled: false }), createRect('b')),
  )
  // Contains just the members that this test needs, hence the cast through `unknown`.
  const studio = { design, isBusy: () => false, toast: () => {} } as unknown as StudioCore
  const [disc, square] = getCurrentPage(design.getState())!.elements
  openArtworkPicker(design, disc)
  placeLibraryArtwork(studio, { id: 7 })
  // The picture takes over the id, name, position and size of the ellipse. `toEqual` also fails if
  // `fill_enabled` is still set to a value.
  expect(getLastSelectedObjectWithDragChanges(design.getState())).toEqual({
    ...createRect('a', { type: 'image', file_id: 7, radius: 4096, image_fit: 'cover' }),
    ...{ crop_x: 0.5, crop_y: 0.5, crop_zoom: 1 },
  })
  openArtworkPicker(design, square)
  // Changes the object between opening the picker and placing the picture. `ids` addresses "b"
  // directly, whatever is selected.
  changeObjects(design, (object) => ({ ...object, locked: true }), { ids: ['b'] })
  expect(() => placeLibraryArtwork(studio, { id: 7 })).toThrow('changed or is protected')
  // Opened without an object, the picker no longer refers to the locked "b", so placing a picture
  // works again. Here, the name comes from the file.
  openArtworkPicker(design)
  placeLibraryArtwork(studio, { id: 8, name: 'House.webp' })
  expect(getLastSelectedObjectWithDragChanges(design.getState())).toMatchObject({
    name: 'House.webp',
    file_id: 8,
  })
  expect(design.getState().artworkPicker).toBeNull()
})

test('an unfinished pen path is kept when the design is saved or refreshed, but not when the page changes', () => {
  const design = openDesign(createDocument(createRect('a')))
  const drawn = { points: [[1, 2]] as [number, number][], handles: [] }
  design.pickTool('pen')
  design.changeToolState({ drawn })
  const document = createDocument(createRect('b'))
  // Covers saving first and refreshing second. Both keep the id 1, so the tool and the drawn path
  // survive although the document is replaced twice.
  design.updateSavedDesignAndDocument({ id: 1, revision: 2, document }, document)
  design.open({ saved: { id: 1, revision: 3, document: createDocument(createRect('c')) } })
  expect(design.getState()).toMatchObject({ tool: 'pen', drawn })
  // Adding a page also displays it, which drops the path and returns to the "select" tool.
  addPage(design)
  expect(design.getState()).toMatchObject({ tool: 'select', drawn: null })
})

test('screen readers announce which objects on the canvas were selected, moved, added or deleted', () => {
  const design = openDesign(
    createDocument(createRect('Headline'), createRect('Roof'), createRect('Sky', { locked: true })),
  )
  // An announcement results from comparing two snapshots of the state, so it doesn't matter which
  // function made the change.
  const getAnnouncementAfter = (act: () => void) => {
    const before = getCanvasStateForAnnouncements(design.getState())
    act()
    return getCanvasChangeAnnouncement(before, getCanvasStateForAnnouncements(design.getState()))
  }
  // The steps run in this order on one design, and null means that nothing is announced. "2
  // objects selected" counts "Roof" and the locked "Sky", as "Headline" and "Text" are gone by
  // then. Deleting that selection announces nothing, and the objects stay selected until the next
  // step.
  const steps: [act: () => void, news: string | null][] = [
    [() => selectObjectWithGroup(design, 'Headline'), 'Headline selected'],
    [() => moveSelectedObjects(design, { x: 10, y: 1 }, { undoStep: 'move' }), 'Headline at 10, 1'],
    [() => changeLastSelectedObject(design, { fill: '#ffffff' }), null],
    [() => deleteSelectedObjects(design), 'Headline deleted. Undo brings it back.'],
    [() => design.undo(), 'Headline added'],
    [() => design.redo(), 'Headline deleted. Undo brings it back.'],
    [() => insertAndSelectObjects(design, [createRect('Text')]), 'Text added'],
    [() => design.undo(), 'Text deleted. Redo brings it back.'],
    [() => selectAllObjects(design), '2 objects selected'],
    [() => deleteSelectedObjects(design), null],
    [() => design.select([]), 'Nothing selected'],
    [() => addPage(design), null],
  ]
  for (const [act, news] of steps) expect(getAnnouncementAfter(act)).toBe(news)
})
