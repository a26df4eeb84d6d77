import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createWorkbenchStore } from './createWorkbenchStore.ts'

const fetch = vi.fn<(address: string, options: RequestInit) => Promise<Response>>()
beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('document', { hidden: false, querySelector: () => null })
  vi.stubGlobal('fetch', fetch)
})
afterEach(() => {
  fetch.mockReset()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

const createFileEntry = (id: number) => ({
  id,
  kind: 'file',
  source_id: `f${id}`,
  title: `f${id}`,
  created_at: `2025-03-${10 + id} 10:00:00`,
})
const mockResponse = (body: object) => fetch.mockResolvedValueOnce(Response.json(body))
const getRequestedQueries = () =>
  fetch.mock.calls.map(([address]) => address.replace('/api/workbench?', ''))
const getEntryIds = ({ getState }: ReturnType<typeof createWorkbenchStore>) =>
  getState().record?.entries.map(({ id }) => id)

test('older pages of the workbench are kept by updates, and removed by a full reload', async () => {
  const workbench = createWorkbenchStore(7)
  mockResponse({
    entries: [createFileEntry(5), createFileEntry(6)],
    has_more: true,
    next_cursor: 2,
    history: {},
  })
  await workbench.loadWorkbenchRecord()
  mockResponse({
    entries: [createFileEntry(3), createFileEntry(4)],
    has_more: true,
    next_cursor: 4,
  })
  await workbench.loadWorkbenchRecord('olderEntries')
  expect(getEntryIds(workbench)).toEqual([3, 4, 5, 6])

  mockResponse({
    entries: [createFileEntry(6), createFileEntry(7)],
    has_more: true,
    next_cursor: 2,
  })
  await workbench.loadWorkbenchRecord('latestInBackground')
  expect(getEntryIds(workbench)).toEqual([3, 4, 5, 6, 7])
  expect(workbench.getState().record).toMatchObject({ next_cursor: '4', history: { entries: [] } })

  mockResponse({
    entries: [createFileEntry(6), createFileEntry(7)],
    has_more: true,
    next_cursor: 2,
  })
  await workbench.loadWorkbenchRecord()
  expect(getEntryIds(workbench)).toEqual([6, 7])
  expect(getRequestedQueries()).toEqual([
    'thread_id=7',
    'thread_id=7&cursor=2&include_history=0',
    'thread_id=7&include_history=0',
    'thread_id=7',
  ])
})

test('a workbench response without JSON shows an error and keeps the previous content', async () => {
  const workbench = createWorkbenchStore(7)
  mockResponse({ entries: [createFileEntry(1)] })
  await workbench.loadWorkbenchRecord()
  fetch.mockResolvedValueOnce(new Response('<html>'))
  await workbench.loadWorkbenchRecord()
  expect(workbench.getState().error).toBe('Workbench could not load. Try refreshing.')
  expect(getEntryIds(workbench)).toEqual([1])
  mockResponse({})
  await workbench.loadWorkbenchRecord()
  expect(workbench.getState()).toMatchObject({ error: '', record: { entries: [], groups: [] } })
})

test('a new workbench group is selected after saving, and its form stays open if that fails', async () => {
  const workbench = createWorkbenchStore(7)
  workbench.openForm(null)
  await workbench.loadWorkbenchRecord('latestInBackground')
  expect(fetch).not.toHaveBeenCalled()

  fetch.mockResolvedValueOnce(Response.json({ message: 'Too many groups.' }, { status: 422 }))
  await workbench.runAction({ action: 'create', title: ' Roof ' })
  expect(workbench.getState()).toMatchObject({
    error: 'Too many groups.',
    form: {},
    selectedGroupId: '',
  })

  mockResponse({ context: { id: 'w1' } })
  mockResponse({ items: [{ id: 'w1', title: 'Roof', revision: 1 }] })
  await workbench.runAction({ action: 'create', title: ' Roof ' })
  expect(workbench.getState()).toMatchObject({
    error: '',
    form: null,
    selectedGroupId: 'w1',
    isBusy: false,
  })
  expect(fetch.mock.calls[1]?.[1].body).toBe('{"thread_id":7,"action":"create","title":" Roof "}')
  expect(getRequestedQueries().at(-1)).toBe('thread_id=7&context_id=w1')
})

test('after a conflict, the workbench is reloaded before the error appears, so that a retry works', async () => {
  const workbench = createWorkbenchStore(7)
  mockResponse({ items: [{ id: 'w1', title: 'Roof', revision: 1 }] })
  await workbench.loadWorkbenchRecord()
  workbench.openForm({ id: 'w1', title: 'Roof', revision: 1 })
  fetch.mockResolvedValueOnce(Response.json({ message: 'Changed meanwhile.' }, { status: 409 }))
  mockResponse({ items: [{ id: 'w1', title: 'The roof', revision: 2 }] })
  await workbench.runAction({ action: 'rename', title: 'Attic', context_id: 'w1', revision: 1 })
  expect(workbench.getState()).toMatchObject({
    error: 'Changed meanwhile.',
    form: { renamedGroup: { id: 'w1' } },
    record: { groups: [{ revision: 2 }] },
    isBusy: false,
  })

  // Other actions don't close the form.
  mockResponse({})
  mockResponse({ items: [{ id: 'w1', title: 'The roof', revision: 2 }] })
  await workbench.runAction({ action: 'applied', entry_id: 1 })
  expect(workbench.getState()).toMatchObject({ error: '', form: { renamedGroup: { id: 'w1' } } })
})

/** Delays the next response until the returned function is called. */
function holdResponse(): (body: object) => void {
  let resolve = (_answer: Response) => {}
  fetch.mockReturnValueOnce(
    new Promise((done) => {
      resolve = done
    }),
  )
  return (body) => resolve(Response.json(body))
}

test('reloading the workbench doesn’t wait for a background update', async () => {
  const workbench = createWorkbenchStore(7)
  const release = holdResponse()
  const news = workbench.loadWorkbenchRecord('latestInBackground')
  mockResponse({ entries: [createFileEntry(2)] })
  workbench.selectGroup('w1')
  await vi.advanceTimersByTimeAsync(0)
  release({ entries: [createFileEntry(1)] })
  await news
  // Without a record, the response must include the history.
  expect(getRequestedQueries()).toEqual(['thread_id=7', 'thread_id=7&context_id=w1'])
  expect(workbench.getState()).toMatchObject({ selectedGroupId: 'w1', isLoading: false })
  expect(getEntryIds(workbench)).toEqual([2])
})

test('the workbench sends one request at a time, and ignores responses that arrive after the user has left', async () => {
  const workbench = createWorkbenchStore(7)
  const release = holdResponse()
  const loading = workbench.loadWorkbenchRecord()
  workbench.selectGroup('w1')
  await workbench.runAction({ action: 'applied', entry_id: 1 })
  expect(fetch).toHaveBeenCalledTimes(1)
  expect(workbench.getState().selectedGroupId).toBe('')
  workbench.dispose()
  release({ entries: [createFileEntry(1)] })
  await loading
  expect(workbench.getState().record).toBeNull()
})

test('if a workbench group can’t be loaded, the previous one stays selected', async () => {
  const workbench = createWorkbenchStore(7)
  mockResponse({ entries: [createFileEntry(1)] })
  await workbench.loadWorkbenchRecord()
  fetch.mockResolvedValueOnce(Response.json({}, { status: 500 }))
  workbench.selectGroup('w1')
  await vi.waitUntil(() => workbench.getState().error)
  expect(workbench.getState().selectedGroupId).toBe('')
  expect(getEntryIds(workbench)).toEqual([1])
})

test('background updates of the workbench are combined, and skipped while the page is hidden', async () => {
  const workbench = createWorkbenchStore(7)
  fetch.mockImplementation(async () => Response.json({}))
  workbench.loadSoon()
  await vi.advanceTimersByTimeAsync(700)
  workbench.loadSoon('allInBackground')
  await vi.advanceTimersByTimeAsync(799)
  expect(fetch).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(getRequestedQueries()).toEqual(['thread_id=7'])
  vi.stubGlobal('document', { hidden: true })
  workbench.loadSoon()
  await vi.advanceTimersByTimeAsync(800)
  expect(fetch).toHaveBeenCalledTimes(1)
})
