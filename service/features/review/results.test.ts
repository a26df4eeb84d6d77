import { expect, test } from 'vitest'
import { createWorld } from '../../world/world.ts'
import files from '../files/files.ts'
import documentReviews from './library.ts'
import reviewResults from './results.ts'

interface Answer {
  document_text: string
  bbox_data: { words: { char_start: number; char_end: number }[] }
  findings: { clause_text: string; clause_offset_start: number; clause_offset_end: number }[]
}

test.each(['subcontract', 'chapel'])('text, words and clauses of the %s agree', async (sample) => {
  const world = createWorld([reviewResults])
  const id = world
    .use(documentReviews)
    .all()
    .find((review) => review.sample === sample)?.id
  const response = await world.answer(new Request(`http://local/api/reviews/${id}`))
  const { document_text: text, bbox_data, findings } = (await response.json()) as Answer
  const words = bbox_data.words.map((word) => text.slice(word.char_start, word.char_end))
  expect(words).toEqual(text.split(/\s+/))
  for (const { clause_text, clause_offset_start: start, clause_offset_end: end } of findings)
    if (start !== null)
      expect(text.slice(start, end).split(/\s+/)).toEqual(clause_text.split(/\s+/))
})

test('a reviewed file leads to its review, and says the same of it', async () => {
  const world = createWorld([reviewResults])
  const reviewed = world
    .use(files)
    .all()
    .flatMap(({ review }) => review ?? [])
  expect(reviewed).toHaveLength(1)
  const [{ id, risk, findings } = {}] = reviewed
  const response = await world.answer(new Request(`http://local/api/reviews/${id}`))
  const answer = (await response.json()) as Answer & { review: { overall_risk: string } }
  expect([risk, findings]).toEqual([answer.review.overall_risk, answer.findings.length])
})
