/*
 * Checks how the design studio opens, saves, recovers, exports and archives designs, above all
 * when responses get lost, arrive late or meet a colleague's change. setUp connects the studio to
 * an in-process service by replacing the global fetch. The service handles a request first and the
 * test interferes with the response afterwards, so a lost response still leaves its change in the
 * table. Tests then compare the state of the editor with the table and with the request bodies
 * kept in sent.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { createStudioCore } from '../../../src/creatives/panel/createStudioCore.ts'
import { exportDesign } from '../../../src/creatives/designs/download/exports.ts'
import {
  openDesign,
  startEditableLayout,
} from '../../../src/creatives/designs/openings/openings.ts'
import { recoverUnsavedDesign } from '../../../src/creatives/designs/openings/recovery.tsx'
import { setDesignArchived } from '../../../src/creatives/designs/session/archive.ts'
import { restoreDesignBackup } from '../../../src/creatives/designs/session/backups.ts'
import { saveDesign } from '../../../src/creatives/designs/session/saving.ts'
import {
  openSavedVersion,
  restoreSavedVersion,
} from '../../../src/creatives/designs/session/versions.ts'
import { newCreativeDocument } from '../../../src/creatives/document/pages.ts'
import { replaceBrowserDialogs } from '../../../src/kit/ui/index.ts'
import { createStorageWithMemoryFallback } from '../../../src/lib/storage.ts'
import { createWorld } from '../../world/world.ts'
import designs from './designs.ts'

afterEach(() => vi.unstubAllGlobals())

/**
 * Gives each setUp a scope of its own, such as 1:1 and then 1:2. Studios made by reopen share the
 * scope and the draft store of their test, which lets one recover the work of another.
 */
let people = 0

/** Creates a studio that uses the local service. Tests can change or lose its next response. */
function setUp() {
  const world = createWorld([designs])
  const table = world.use(designs)
  const toast = vi.fn()
  const store = createStorageWithMemoryFallback(() => undefined)
  const scope = `1:${++people}`
  const reopen = () => createStudioCore({ tabs: [], scope, toast, draftStore: store })
  const studio = reopen()
  const sent: { path: string; body: Record<string, unknown> }[] = []
  // Holds at most one change, and the first response that becomes ready takes it, whichever
  // request that belongs to.
  let next: ((answer: Response) => Response | Promise<Response>) | null = null
  vi.stubGlobal('window', new EventTarget())
  vi.stubGlobal('fetch', async (address: string, options: RequestInit = {}) => {
    const url = new URL(address, 'http://localhost')
    const headers = new Headers(options.headers)
    headers.set('X-CSRF-TOKEN', world.csrfToken)
    const text = typeof options.body === 'string' ? options.body : null
    // Keeps only requests with a text body, so reads leave no entry and tests can rely on the
    // positions of the writes.
    if (text) sent.push({ path: url.pathname, body: JSON.parse(text) as Record<string, unknown> })
    const { method = 'GET' } = options
    const answer = await world.answer(new Request(url, { method, headers, body: text }))
    // Clears next before the change runs, because a change may itself call onNextAnswer for the
    // following response. Clearing it afterwards would throw that one away.
    const change = next
    next = null
    return change ? change(answer) : answer
  })
  const flyer = table.all().find(({ document }) => document.title === 'Spring roof check')!
  return {
    ...{ table, toast, studio, reopen, sent, flyer },
    design: studio.design,
    // Edits the studio that is passed, or the first one by default. A design must be open, since
    // there is no document to change otherwise.
    rename(title: string, { design } = studio) {
      const { document } = design.getState()
      design.change({ ...document!, title })
    },
    /** Changes or loses the next response. */
    onNextAnswer: (change: NonNullable<typeof next>) => (next = change),
  }
}

const loseResponse = (): never => {
  throw new TypeError('Failed to fetch')
}

test('saving a new design again after a lost response creates it only once', async () => {
  const { studio, table, design, sent, toast, onNextAnswer } = setUp()
  const before = table.all().length
  await startEditableLayout(studio, { ...newCreativeDocument(), title: 'Door hanger' })
  design.zoomTo(200)
  onNextAnswer(loseResponse)
  expect(await saveDesign(studio)).toBe(false)
  expect(toast).toHaveBeenLastCalledWith(expect.any(String), 'error')
  expect(design.getState()).toMatchObject({ saved: null, dirty: true })
  // This answer reports success but contains no design, so the studio can't learn the id or
  // revision and has to treat the save as failed.
  onNextAnswer(() => Response.json({ success: true }))
  expect(await saveDesign(studio)).toBe(false)
  expect(await saveDesign(studio)).toBe(true)
  expect(table.all()).toHaveLength(before + 1)
  // All attempts carry the same client_request_id, which marks them as repeats of one order.
  expect(new Set(sent.map(({ body }) => body['client_request_id'])).size).toBe(1)
  // The editor still shows the same design at the same zoom level.
  expect(design.getState()).toMatchObject({ saved: { revision: 1 }, dirty: false, zoom: 200 })
})

test('if the response to saving a new design is lost, the next save updates that design instead of creating another one', async () => {
  const { studio, table, design, flyer, rename, onNextAnswer } = setUp()
  const before = table.all().length
  await startEditableLayout(studio, { ...newCreativeDocument(), title: 'Door hanger' })
  onNextAnswer(loseResponse)
  await saveDesign(studio)
  rename('Door hanger, blue')
  expect(await saveDesign(studio)).toBe(true)
  expect(table.all()).toHaveLength(before + 1)
  // The lost request already created revision 1, so the renamed design must become revision 2 of
  // the same row.
  expect(design.getState()).toMatchObject({ saved: { revision: 2 }, dirty: false })

  await openDesign(studio, flyer.id)
  rename('Autumn roof check')
  // The service stores this title as revision 5 while the editor still expects 4. The next save
  // must not mistake the studio's own change for one by a colleague.
  onNextAnswer(loseResponse)
  await saveDesign(studio)
  rename('Winter roof check')
  expect(await saveDesign(studio)).toBe(true)
  expect(table.get(flyer.id).document.title).toBe('Winter roof check')
})

test('if the design studio is reopened during a save, the design counts as saved once the save has ended', async () => {
  const { studio, table, flyer, toast, rename, onNextAnswer, reopen } = setUp()
  const before = table.all().length
  await recoverUnsavedDesign(studio)
  await startEditableLayout(studio, { ...newCreativeDocument(), title: 'Door hanger' })
  const second = reopen()
  // Holds the response back until the second studio has recovered the draft and renamed it, so the
  // save ends while another studio is showing the design.
  onNextAnswer(async (answer) => {
    await recoverUnsavedDesign(second)
    rename('Door hanger, blue', second)
    return answer
  })
  await saveDesign(studio)
  // Only the reopened studio shows this message, not the closed one, too.
  expect(toast.mock.calls.filter(([message]) => message === 'Design saved.')).toHaveLength(1)
  expect(second.design.getState()).toMatchObject({
    saved: { revision: 1 },
    document: { title: 'Door hanger, blue' },
  })
  expect(await saveDesign(second)).toBe(true)
  expect(table.all()).toHaveLength(before + 1)

  // The design counts as saved even if the reopened studio gets data from before the save.
  await openDesign(second, flyer.id)
  rename('Autumn roof check', second)
  const third = reopen()
  let isRecovered: Promise<void> | undefined
  onNextAnswer((answer) => {
    // flyer was read before any edit, so this answer shows revision 4. It is released only after
    // the save has ended, which makes it outdated by then.
    onNextAnswer(() => isSaved.then(() => Response.json(flyer)))
    // Starts the recovery without waiting for it here. Its response waits for isSaved, and that
    // save can't end until this function returns, so an await would block both forever.
    isRecovered = recoverUnsavedDesign(third)
    return answer
  })
  // The functions above use isSaved before this line, which works because the stubbed fetch waits
  // for the service before it calls them. By then saveDesign has returned its promise.
  const isSaved = saveDesign(second)
  await isSaved
  await isRecovered
  expect(third.design.getState()).toMatchObject({ saved: { revision: 5 }, dirty: false })
})

test('clicking Save again during a save also saves the later changes, even if the studio is closed before the response', async () => {
  const { studio, table, flyer, rename, onNextAnswer } = setUp()
  await openDesign(studio, flyer.id)
  rename('Autumn roof check')
  onNextAnswer((answer) => {
    rename('Winter roof check')
    void saveDesign(studio)
    studio.design.latestRequest.invalidate()
    return answer
  })
  // Only the first call is awaited, so its promise must cover the queued save too. Otherwise the
  // table could still hold the autumn title in the next line.
  expect(await saveDesign(studio)).toBe(true)
  expect(table.get(flyer.id).document.title).toBe('Winter roof check')
})

test('if the studio is closed while a second save is queued, that save doesn’t affect another design', async () => {
  const { studio, table, flyer, rename, onNextAnswer, reopen } = setUp()
  const other = table.all().find(({ id, archived }) => id !== flyer.id && !archived)!
  const { title } = other.document
  await recoverUnsavedDesign(studio)
  await openDesign(studio, flyer.id)
  rename('Autumn roof check')
  const second = reopen()
  onNextAnswer(async (answer) => {
    rename('Winter roof check')
    void saveDesign(studio)
    studio.design.latestRequest.invalidate()
    await recoverUnsavedDesign(second)
    // The second studio moves on to another design while the first one still has a save queued. If
    // that save used whatever is open now, it would write to the wrong row.
    second.design.close()
    await openDesign(second, other.id)
    rename('Not pressed yet', second)
    return answer
  })
  await saveDesign(studio)
  expect(table.get(other.id).document.title).toBe(title)
  expect(second.design.getState().dirty).toBe(true)
})

test('changes to a design during a save stay unsaved, and earlier changes can still be undone', async () => {
  const { studio, design, flyer, rename, onNextAnswer } = setUp()
  await openDesign(studio, flyer.id)
  rename('Autumn roof check')
  onNextAnswer((answer) => {
    rename('Winter roof check')
    return answer
  })
  await saveDesign(studio)
  const { elements } = design.getState().document!
  expect(design.getState()).toMatchObject({
    saved: { revision: 5, document: { title: 'Autumn roof check' } },
    document: { title: 'Winter roof check' },
    dirty: true,
  })
  // Steps back from the winter title to the autumn one, which equals the saved version, so nothing
  // is unsaved.
  design.undo()
  expect(design.getState()).toMatchObject({ document: { elements }, dirty: false })
  // Goes back past the save to the original drawing. It differs from the saved revision 5, so the
  // design is dirty again.
  design.undo()
  expect(design.getState()).toMatchObject({ document: flyer.document, dirty: true })
})

test('if a colleague has changed a design, the first save fails, and the second one succeeds and keeps the colleague’s version in the history', async () => {
  const { studio, table, design, flyer, toast, rename } = setUp()
  await openDesign(studio, flyer.id)
  rename('Mine')
  // Moves the stored design to revision 5 while the editor still expects 4, so the first save is
  // refused. The local title survives that, and the second save adds it as revision 6.
  table.change(flyer.id, { document: { ...flyer.document, title: 'Theirs' } })
  expect(await saveDesign(studio)).toBe(false)
  expect(toast).toHaveBeenLastCalledWith(
    'Someone else has changed this since you opened it.',
    'error',
  )
  expect(design.getState()).toMatchObject({ document: { title: 'Mine' }, dirty: true })
  expect(await saveDesign(studio)).toBe(true)
  const titles = table.get(flyer.id).versions.map(({ document }) => document.title)
  expect(titles.slice(-2)).toEqual(['Theirs', 'Mine'])
})

test('an earlier version of a design is read-only until it is made the current one', async () => {
  const { studio, table, design, flyer, toast, rename } = setUp()
  await openDesign(studio, flyer.id)
  rename('Changed')
  // Opening an old version would replace the edited drawing, so it is refused until undo has
  // removed the change.
  expect(await openSavedVersion(studio, 1)).toBe(false)
  design.undo()
  expect(await openSavedVersion(studio, 1)).toBe(true)
  rename('Changed')
  expect(design.getState()).toMatchObject({
    viewedVersion: { revision: 1 },
    readOnly: true,
    document: { title: 'Spring roof check' },
  })
  const giveBack = replaceBrowserDialogs({
    confirm: () => true,
    alert: () => {},
    prompt: () => null,
  })
  expect(await restoreSavedVersion(studio, 1)).toBe(true)
  giveBack()
  expect(toast).toHaveBeenLastCalledWith(expect.stringContaining('Restored'))
  // Restoring adds a new revision after 4 instead of removing the later ones.
  expect(design.getState()).toMatchObject({
    viewedVersion: null,
    readOnly: false,
    saved: { revision: 5 },
  })
  expect(table.get(flyer.id).document.elements).toHaveLength(3)
})

test('restoring a backup creates a new design, and an invalid file shows an error', async () => {
  const { studio, table, design, flyer, toast } = setUp()
  const before = table.all().length
  const backup = (text: string) => new File([text], 'flyer.json')
  expect(await restoreDesignBackup(studio, backup('{'))).toBe(false)
  expect(toast).toHaveBeenLastCalledWith(expect.stringContaining('JSON'), 'error')
  expect(await restoreDesignBackup(studio, backup(JSON.stringify(flyer.document)))).toBe(true)
  expect(table.all()).toHaveLength(before + 1)
  expect(design.getState()).toMatchObject({ document: flyer.document, dirty: false })
  // The backup has the flyer's drawing but must not be tied to the flyer's row.
  expect(design.getState().saved?.id).not.toBe(flyer.id)
})

test('exporting a design again creates no second file, unless another format is chosen', async () => {
  const { studio, design, flyer, sent } = setUp()
  await openDesign(studio, flyer.id)
  await exportDesign(studio, 'png')
  const first = design.getState().output.lastFile
  await exportDesign(studio, 'png')
  expect(design.getState().output.lastFile).toEqual(first)
  await exportDesign(studio, 'svg')
  const ids = sent.map(({ body }) => body['client_request_id'])
  // A repeated export sends the same id again, while another format counts as a new order.
  expect(ids[0]).toBe(ids[1])
  expect(ids[2]).not.toBe(ids[0])
})

test('a design with unsaved changes can’t be archived, and archiving a saved one closes it', async () => {
  const { studio, table, design, flyer, rename } = setUp()
  await openDesign(studio, flyer.id)
  rename('Changed')
  const { id } = flyer
  const giveBack = replaceBrowserDialogs({
    confirm: () => true,
    alert: () => {},
    prompt: () => null,
  })
  const archive = () => setDesignArchived(studio, { id, revision: 4, title: 'Flyer' }, true)
  expect(await archive()).toBe(false)
  design.undo()
  expect(await archive()).toBe(true)
  giveBack()
  expect(design.getState().document).toBeNull()
  // Archiving leaves the document alone, so the revision stays 4.
  expect(table.get(id)).toMatchObject({ archived: true, revision: 4 })
})
