import { expect, onTestFinished, test, vi } from 'vitest'
import { removeDuplicateProducts, restoreDuplicateProducts } from '../products/duplicates.ts'
import { importSelectedCatalogItems, loadCatalogReview, extractCatalogItems } from './catalog.ts'

/**
 * Mocks `fetch` so that every request gets `body` as its response. Returns a list that collects the
 * bodies of the requests.
 */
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
  'importing a catalog sends IDs and the cursor back exactly as the service sent them: %j',
  async (id, row, cursor) => {
    const rows = [{ row_id: row, name: 'Ridge cap' }]
    const sent = mockResponse({ import_id: id, status: 'ready', rows, next_cursor: cursor })
    const review = await loadCatalogReview(1)
    const row_ids = review.rows.map(({ row_id }) => row_id)
    const choice = { row_ids, target_kind: 'product', use_cost_as_selling_price: false }
    await importSelectedCatalogItems(1, review, choice)
    await extractCatalogItems(1, { source: 'zoho', file_ids: [], cursor: review.next_cursor ?? '' })
    expect(sent).toMatchObject([{ import_id: id, row_ids: [row] }, { cursor }])
  },
)

test('undoing the removal of duplicate products sends the cleanup ID from the service', async () => {
  const sent = mockResponse({ cleanup_id: 7 })
  const { cleanup_id } = await removeDuplicateProducts(1, 4, [])
  await restoreDuplicateProducts(1, cleanup_id)
  expect(sent).toMatchObject([{ revision: 4 }, { cleanup_id: 7 }])
})
