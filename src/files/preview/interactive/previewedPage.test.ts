/*
 * Tests the page store against a stubbed `fetch`, without a server. Each test registers responses
 * by URL ending, calls the store's actions, and then checks its state or the recorded requests.
 * Responses and requests are shared by the tests and emptied before each one, so a test has to
 * register a response before the action that needs it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createPreviewedPageStore } from './previewedPage.ts'

type FakeResponse = { status?: number; body: unknown }
/** The service's next responses, by the end of the URL. */
const responses = new Map<string, Promise<FakeResponse>>()
const requests: { address: string; body: Record<string, unknown>; id: string | null }[] = []

const setResponse = (end: string, body: unknown, status = 200) =>
  responses.set(end, Promise.resolve({ status, body }))

/** Prepares a response that arrives when the returned function is called. */
function holdResponse(end: string, body: unknown) {
  // The promise runs its callback at once, so `release` is already the real resolver when the
  // function returns.
  let release = () => {}
  responses.set(end, new Promise((resolve) => (release = () => resolve({ body }))))
  return () => release()
}

beforeEach(() => {
  responses.clear()
  requests.length = 0
  vi.stubGlobal('window', new EventTarget())
  vi.stubGlobal('fetch', async (address: string, { body, headers }: RequestInit) => {
    const id = new Headers(headers).get('x-client-request-id')
    // Recorded before the response is awaited, so a test can see a request that is still being
    // held.
    requests.push({
      address,
      body: JSON.parse(typeof body === 'string' ? body : '{}') as Record<string, unknown>,
      id,
    })
    // The first registered ending that matches wins, and an address without a match gets a 404.
    const [, found] = [...responses].find(([end]) => address.endsWith(end)) ?? []
    const { status = 200, body: responseBody } = (await found) ?? { status: 404, body: {} }
    return new Response(
      typeof responseBody === 'string' ? responseBody : JSON.stringify(responseBody),
      { status },
    )
  })
})
afterEach(() => vi.unstubAllGlobals())

const createVersion = (id: number) => ({ id, name: 'page.html', title: '', created_at: 'today' })
const isValid = () => true

test('previewing a page: the result of a save isn’t shown if the user has opened another version in the meantime', async () => {
  const page = createPreviewedPageStore('<p>1</p>', 7)
  const mockupSaved = holdResponse('/interactive', {})
  const saving = page.saveToMockups({ title: 'Roofs' })
  // The mockup request has to be under way before version 8 opens, or the two actions wouldn't
  // overlap.
  await vi.waitFor(() => expect(requests).toHaveLength(1))
  setResponse('/8/download', '<p>2</p>')
  await page.open(createVersion(8))
  mockupSaved()
  await saving
  expect(page.getState()).toMatchObject({ html: '<p>2</p>', fileId: 8, notice: '', busy: false })
})

test('previewing a page: retrying a failed save sends the same request ID, so that the page isn’t saved twice', async () => {
  const page = createPreviewedPageStore('<p>1</p>', null)
  // Success without a `file_id` counts as a failed save, so `fileId` stays null and the retry has
  // the same key.
  setResponse('/save-content', { success: true })
  await page.save({ title: 'Roofs' })
  expect(page.getState().error).toBe('The preview was not saved. Please try again.')
  setResponse('/save-content', { success: true, file_id: 9 })
  setResponse('/interactive', { message: 'The studio is full.' }, 409)
  await page.saveToMockups({ title: 'Roofs', threadId: 4 })
  await page.saveToMockups({ title: 'Roofs', threadId: 4 })
  // Two attempts to create the file, then two mockup requests. The last call skips creating a file
  // because `fileId` is already 9.
  const [first, second, third, fourth] = requests
  expect(second?.id).toBe(first?.id)
  expect(third?.body).toMatchObject({
    thread_id: 4,
    prototype_request: { action: 'import', file_id: 9 },
  })
  expect(fourth?.body).toEqual(third?.body)
  expect(page.getState()).toMatchObject({ fileId: 9, error: 'The studio is full.' })
})

test.each([
  ['the newest version', 2, '<p>3</p>', 3],
  ['an earlier version', 1, 'given', 1],
])(
  'after a change of the file, a user who was viewing %s (%s) sees %s',
  async (_, shown, html, fileId) => {
    const page = createPreviewedPageStore('given', shown)
    setResponse('/preview-revisions', { versions: [createVersion(2), createVersion(1)] })
    // Without this list, the store would take the open version for the newest, and the user
    // viewing version 1 would be moved to 3.
    await page.loadVersions()
    setResponse('/preview-revisions', {
      versions: [createVersion(3), createVersion(2), createVersion(1)],
    })
    setResponse('/3/download', '<p>3</p>')
    await expect(page.refreshVersions(isValid)).resolves.toBe(true)
    expect(page.getState()).toMatchObject({ html, fileId })
    expect(page.getState().versions).toHaveLength(3)
  },
)
