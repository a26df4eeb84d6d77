import { afterEach, expect, test, vi } from 'vitest'
import { loadReview } from './review.ts'

afterEach(() => vi.unstubAllGlobals())

test('loadReview accepts pages as an array, comment IDs as strings, and timestamps that mark comments as resolved', async () => {
  const comment = { action: 'comment', text: 'Larger, please.' }
  const answer = {
    source: { title: 'Flyer', pages: [{ title: 'Front' }, { title: 'Back' }] },
    draft_scope: '1:11',
    events: [
      { ...comment, id: 'a1' },
      { ...comment, id: '0123' },
      { ...comment, id: 7 },
    ],
    resolved: { a1: '2026-12-22 09:30:00', '0123': '0', 7: null },
  }
  vi.stubGlobal('fetch', async () => Response.json(answer))
  const review = await loadReview({ design_id: 5, revision: 3 }, new AbortController().signal)
  expect(review.source.pages).toMatchObject({ 0: { title: 'Front' }, 1: { title: 'Back' } })
  expect(review.events.map(({ id }) => [id, review.resolved[id] ?? false])).toEqual([
    ['a1', true],
    ['0123', false],
    [7, false],
  ])
})
