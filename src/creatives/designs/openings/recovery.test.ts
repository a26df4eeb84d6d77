import { isValidElement, type ReactElement, type ReactNode } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createStorageWithMemoryFallback } from '../../../lib/storage.ts'
import { newCreativeDocument } from '../../document/pages.ts'
import type { CreativeDesign, CreativeDocument, ImageElement } from '../../document/records.ts'
import { createStudioCore } from '../../panel/createStudioCore.ts'
import { designs } from '../tab.ts'
import { serializeDesignDraft } from './drafts.ts'
import { recoverUnsavedDesign } from './recovery.tsx'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const createPicture = (file_id: number): ImageElement => ({
  ...{
    id: `picture-${file_id}`,
    name: 'House',
    x: 0,
    y: 0,
    width: 10,
    height: 10,
    fill: '#ffffff',
  },
  ...{ type: 'image', file_id, image: { data_uri: 'data:image/png;base64,AAAA' } },
})

const document: CreativeDocument = {
  ...newCreativeDocument(),
  title: 'Flyer',
  elements: [createPicture(7), createPicture(0)],
}
const flyer: CreativeDesign = { id: 5, revision: 3, archived: false, document }
const changed = { ...document, title: 'Spring flyer' }

const KEY = 'qv_creatives_draft_v1_7:42'

function createBrowser() {
  const storedValues = new Map<string, string>()
  const storage = {
    getItem: (key: string) => storedValues.get(key) ?? null,
    setItem: (key: string, value: string) => void storedValues.set(key, value),
    removeItem: (key: string) => void storedValues.delete(key),
  } as unknown as Storage
  const open = () => {
    const toast = vi.fn()
    const store = createStorageWithMemoryFallback(() => storage)
    const studio = createStudioCore({ tabs: [designs], scope: '7:42', toast, draftStore: store })
    return { studio, toast }
  }
  return { storedValues, open }
}

test.each([
  ['it is identical to the saved design', flyer, document, 'Opened the saved design.', false, 3],
  ['it is based on the current revision', flyer, changed, 'Save it or discard it', true, 3],
  [
    'there is a newer saved revision',
    { ...flyer, revision: 4 },
    changed,
    'newer saved revision',
    true,
    3,
  ],
  ['the saved design can’t be loaded', null, changed, 'could not be checked', true, 3],
])(
  'a design draft is restored after a page reload, and a message explains its state: %s',
  async (_when, saved, draft, said, dirty, revision) => {
    const { storedValues, open } = createBrowser()
    storedValues.set(KEY, serializeDesignDraft(draft, flyer))
    vi.stubGlobal('fetch', async () =>
      saved ? Response.json(saved) : Response.json({ message: 'No.' }, { status: 500 }),
    )

    const { studio, toast } = open()
    await recoverUnsavedDesign(studio)
    const { design } = studio
    expect(toast.mock.lastCall?.[0]).toContain(said)
    expect(design.getState()).toMatchObject({ dirty, saved: { id: 5, revision } })
    if (saved) expect(design.getState().document?.elements).toEqual(document.elements)
    vi.runAllTimers()
    expect(storedValues.has(KEY)).toBe(dirty)
  },
)

test('a stored design draft leaves out image data that can be loaded from files, and is removed when the user discards the design', () => {
  const { storedValues, open } = createBrowser()
  const { design, discard } = open().studio
  design.open({ saved: flyer })
  design.change(changed)
  vi.runAllTimers()
  const stored = JSON.parse(storedValues.get(KEY) ?? '') as { document: CreativeDocument }
  expect(stored.document.elements.map((element) => 'image' in element)).toEqual([false, true])
  design.change({ ...changed, title: 'Autumn flyer' })
  discard()
  vi.runAllTimers()
  expect(storedValues.size).toBe(0)
})

test('if a recovered draft belongs to an archived design, restoring the design can be retried after an error, and a notice mentions a newer saved revision', async () => {
  const { storedValues, open } = createBrowser()
  storedValues.set(KEY, serializeDesignDraft(changed, flyer))
  let archived = true
  let isRefused = true
  vi.stubGlobal('fetch', async (url: string) => {
    if (!url.endsWith('/archive')) return Response.json({ ...flyer, revision: 4, archived })
    if (isRefused) {
      isRefused = false
      return Response.json({ message: 'Not now.' }, { status: 422 })
    }
    archived = false
    return Response.json({ success: true, message: 'Restored.' })
  })
  vi.stubGlobal('window', new EventTarget())

  const { studio, toast } = open()
  await recoverUnsavedDesign(studio)
  const restore = () => {
    const notice = toast.mock.lastCall?.[0] as ReactElement<{ children: ReactNode[] }> | undefined
    const isButton = (child: ReactNode) => isValidElement<{ onClick: () => void }>(child)
    notice?.props.children.find(isButton)?.props.onClick()
  }
  restore()
  await vi.waitFor(() =>
    expect(toast.mock.lastCall?.[0]).toMatchObject({
      props: { children: expect.arrayContaining(['Not now.']) },
    }),
  )
  restore()
  await vi.waitFor(() => expect(toast.mock.lastCall?.[0]).toContain('newer saved revision'))
  expect(studio.design.getState()).toMatchObject({ dirty: true, saved: { id: 5, revision: 3 } })
})
