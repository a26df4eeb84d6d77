import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createPreviewedPage } from './previewedPage.ts'

type Answer = { status?: number; body: unknown }
/** The service's next responses, by the end of the URL. */
const answers = new Map<string, Promise<Answer>>()
const sent: { address: string; body: Record<string, unknown>; id: string | null }[] = []

const answer = (end: string, body: unknown, status = 200) =>
  answers.set(end, Promise.resolve({ status, body }))

/** Prepares a response that arrives when the returned function is called. */
function hold(end: string, body: unknown) {
  let release = () => {}
  answers.set(end, new Promise((resolve) => (release = () => resolve({ body }))))
  return () => release()
}

beforeEach(() => {
  answers.clear()
  sent.length = 0
  vi.stubGlobal('window', new EventTarget())
  vi.stubGlobal('fetch', async (address: string, { body, headers }: RequestInit) => {
    const id = new Headers(headers).get('x-client-request-id')
    sent.push({
      address,
      body: JSON.parse(typeof body === 'string' ? body : '{}') as Record<string, unknown>,
      id,
    })
    const [, found] = [...answers].find(([end]) => address.endsWith(end)) ?? []
    const { status = 200, body: given } = (await found) ?? { status: 404, body: {} }
    return new Response(typeof given === 'string' ? given : JSON.stringify(given), { status })
  })
})
afterEach(() => vi.unstubAllGlobals())

const version = (id: number) => ({ id, name: 'page.html', title: '', created_at: 'today' })
const isValid = () => true

test('the result of a save isn’t shown if another version was opened in the meantime', async () => {
  const page = createPreviewedPage('<p>1</p>', 7)
  const mockupSaved = hold('/interactive', {})
  const saving = page.saveToMockups({ title: 'Roofs' })
  await vi.waitFor(() => expect(sent).toHaveLength(1))
  answer('/8/download', '<p>2</p>')
  await page.open(version(8))
  mockupSaved()
  await saving
  expect(page.getState()).toMatchObject({ html: '<p>2</p>', fileId: 8, notice: '', busy: false })
})

test('retrying a failed save repeats the same request until the page changes', async () => {
  const page = createPreviewedPage('<p>1</p>', null)
  answer('/save-content', { success: true })
  await page.save({ title: 'Roofs' })
  expect(page.getState().error).toBe('The preview was not saved. Please try again.')
  answer('/save-content', { success: true, file_id: 9 })
  answer('/interactive', { message: 'The studio is full.' }, 409)
  await page.saveToMockups({ title: 'Roofs', threadId: 4 })
  await page.saveToMockups({ title: 'Roofs', threadId: 4 })
  const [first, second, third, fourth] = sent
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
    const page = createPreviewedPage('given', shown)
    answer('/preview-revisions', { versions: [version(2), version(1)] })
    await page.loadVersions()
    answer('/preview-revisions', { versions: [version(3), version(2), version(1)] })
    answer('/3/download', '<p>3</p>')
    await expect(page.refresh(isValid)).resolves.toBe(true)
    expect(page.getState()).toMatchObject({ html, fileId })
    expect(page.getState().versions).toHaveLength(3)
  },
)
