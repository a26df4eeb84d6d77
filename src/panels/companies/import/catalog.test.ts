import { expect, onTestFinished, test, vi } from 'vitest'
import { removeDuplicates, undoCleanup } from '../products/snapshot.ts'
import { commitImport, loadReview, prepareImport } from './catalog.ts'

/** Responds to every request with `body`. Returns the bodies of the requests sent from then on. */
function mockResponse(body: object) {
  const requests: unknown[] = []
  vi.stubGlobal('fetch', async (_: string, { body: json }: { body?: string }) => {
    if (json) requests.push(JSON.parse(json))
    return Response.json(body)
  })
  onTestFinished(() => void vi.unstubAllGlobals())
  return requests
}

test.each([
  [12, 3, 20],
  ['012', '3', '0020'],
])(
  'importing a catalog sends the ids and cursor of the service back unchanged: %j',
  async (id, row, cursor) => {
    const rows = [{ row_id: row, name: 'Ridge cap' }]
    const sent = mockResponse({ import_id: id, status: 'ready', rows, next_cursor: cursor })
    const review = await loadReview(1)
    const row_ids = review.rows.map(({ row_id }) => row_id)
    const choice = { row_ids, target_kind: 'product', use_cost_as_selling_price: false }
    await commitImport(1, review, choice)
    await prepareImport(1, { source: 'zoho', file_ids: [], cursor: review.next_cursor ?? '' })
    expect(sent).toMatchObject([{ import_id: id, row_ids: [row] }, { cursor }])
  },
)

test('undoing the removal of duplicates sends the id of the service back unchanged', async () => {
  const sent = mockResponse({ cleanup_id: 7 })
  const { cleanup_id } = await removeDuplicates(1, 4, [])
  await undoCleanup(1, cleanup_id)
  expect(sent).toMatchObject([{ revision: 4 }, { cleanup_id: 7 }])
})
