/*
 * Tests reviews from the request to the finished result: positions in the text, links between
 * files and reviews, failures, retries, and the assistant's part in them. Most tests create their
 * own world with the review endpoints, add a file or pick a sample, and inspect the JSON answer.
 * Two go without requests and call the search for concerns or the assistant directly. Since no
 * world is shared between tests, they don't depend on their order.
 */
import { expect, test } from 'vitest'
import { createAssistantAnswer } from '../../assistant/assistant.ts'
import { askAssistant } from '../../assistant/askAssistant.ts'
import { makeFile } from '../../company/makeFile.ts'
import { createPdf } from '../../company/pdf.ts'
import { sendRequest } from '../../world/sendRequest.ts'
import { createWorld } from '../../world/world.ts'
import files from '../files/files.ts'
import { findContractConcerns } from './findings.ts'
import documentReviews from './library.ts'
import reviewResults from './results.ts'

/**
 * Contains just the parts of the response that these tests read.
 */
interface Answer {
  document_text: string
  bbox_data: { words: { char_start: number; char_end: number }[] }
  findings: { clause_text: string; clause_offset_start: number; clause_offset_end: number }[]
}

test.each(['subcontract', 'chapel'])(
  'in the sample %s, all words and clauses are at their stated positions in the text',
  async (sample) => {
    const world = createWorld([reviewResults])
    const id = world
      .use(documentReviews)
      .all()
      .find((review) => review.sample === sample)?.id
    const response = await world.answer(new Request(`http://local/api/reviews/${id}`))
    const { document_text: text, bbox_data, findings } = (await response.json()) as Answer
    const words = bbox_data.words.map((word) => text.slice(word.char_start, word.char_end))
    // Comparing the complete lists also reveals words that are missing, repeated or out of order,
    // not just wrong positions.
    expect(words).toEqual(text.split(/\s+/))
    // A finding without a position has nothing to compare. For the others, both sides are split at
    // whitespace, because a passage can contain line breaks where the clause has spaces.
    for (const { clause_text, clause_offset_start: start, clause_offset_end: end } of findings)
      if (start !== null)
        expect(text.slice(start, end).split(/\s+/)).toEqual(clause_text.split(/\s+/))
  },
)

test('a reviewed file links to its review and shows the same result', async () => {
  const world = createWorld([reviewResults])
  const reviewed = world
    .use(files)
    .all()
    .flatMap(({ review }) => review ?? [])
  // Exactly one sample file may carry review data, because the next line reads just the first.
  expect(reviewed).toHaveLength(1)
  const [{ id, risk, findings } = {}] = reviewed
  const response = await world.answer(new Request(`http://local/api/reviews/${id}`))
  const answer = (await response.json()) as Answer & { review: { overall_risk: string } }
  expect([risk, findings]).toEqual([answer.review.overall_risk, answer.findings.length])
})

/**
 * Creates a world with one uploaded file and a review of it. The review is already marked as
 * completed, so a test that expects “failed” proves that the status was changed afterwards.
 */
const createReview = (file: File) => {
  const world = createWorld([reviewResults])
  const { id } = world.use(files).add({ content: file })
  const documents = [{ file: id, direction: 'input' as const }]
  const review = { kind: 'review', title: file.name, status: 'completed', happened_at: '' } as const
  return { world, id: world.use(documentReviews).add({ ...review, documents }).id }
}

test.each([
  ['terms.pdf', true],
  ['terms.docx', false],
])('each finding in an uploaded %s links to its passage', async (name, isDrawn) => {
  const { world, id } = createReview(makeFile(name, 'Hello.\nPayment within 90 days.'))
  const { body } = await sendRequest(world, `GET /api/reviews/${id}`)
  // Both formats have to anchor the finding in the text, but only the PDF has rectangles on a
  // page.
  const rectangles = isDrawn ? [expect.objectContaining({ page: 1 })] : []
  // The array has to match in length too, so “Hello.” must not produce a finding, and the second
  // sentence must produce just one although it contains both “payment” and “within”.
  expect(body['findings']).toMatchObject([
    { clause_text: 'Payment within 90 days.', annotation_anchor: { anchored: true, rectangles } },
  ])
})

test('a long text without any full stop is reviewed completely', () => {
  // The lines are short, but the next one starts with a lowercase letter each time, so the text of
  // about 10.8 million characters is a single sentence. The pattern has to get through all of it
  // to reach “payment” at the end.
  const text = `${'slate;white;small\n'.repeat(600_000)}payment within 90 days`
  expect(findContractConcerns(text)).toMatchObject([{ start: 0, end: text.length }])
})

const blank = { width: 612, height: 792, drawn: '' }

test.each([
  ['broken file', new File([new Uint8Array(9)], 'scan.pdf', { type: 'application/pdf' })],
  ['scan of two pages', createPdf('scan.pdf', blank, blank)],
])('reviewing a %s without text fails instead of finding nothing', async (_what, file) => {
  const { world, id } = createReview(file)
  // The request itself triggers the failure, so the stored status is checked after it.
  const { body } = await sendRequest(world, `GET /api/reviews/${id}`)
  expect(body).toMatchObject({ review: { findings_status: 'failed' }, transaction: null })
  expect(world.use(documentReviews).get(id).status).toBe('failed')
})

test('retrying an incomplete review adds the missing finding', async () => {
  const world = createWorld([reviewResults])
  const { id } = world
    .use(documentReviews)
    .all()
    .find(({ status }) => status === 'in_progress')!
  // Jobs are finished between the two requests, so that the second one returns the final findings
  // and not an intermediate state.
  const count = async () => {
    await sendRequest(world, `GET /api/reviews/${id}`)
    world.jobs.finishAll()
    const { body } = await sendRequest(world, `GET /api/reviews/${id}`)
    return (body['findings'] as unknown[]).length
  }
  // The first count has to be complete before the retry. Otherwise findings that were still being
  // created would be mistaken for the added one.
  const before = await count()
  await sendRequest(world, `POST /api/reviews/${id}/rerun-synthesis`)
  expect(await count()).toBe(before + 1)
})

test('the redlined version of a contract contains every decision, even with quotation marks or several paragraphs', () => {
  // The first decision has quotation marks inside the quoted passage and a blank line in its
  // replacement. Each paragraph is expected in bold on its own, since Markdown emphasis can't span
  // a blank line. The second decision deletes a passage, so nothing follows the struck text.
  const decisions = [
    '- “The “Work” is done”: The work is done.\n\nAnd paid.',
    '- “No warranty”: delete',
  ]
  const wish = `Write a redlined version of “Terms” with these decisions:\n\n${decisions.join('\n')}`
  expect(askAssistant(createWorld([]), wish)).toContain(
    '~~The “Work” is done~~ **The work is done.**\n\n**And paid.**\n\n~~No warranty~~',
  )
})

test('after the assistant has asked for the document to review, the user can attach it to the next message', () => {
  const world = createWorld([reviewResults])
  expect(askAssistant(world, 'Review my contract')).toContain('Attach')
  const { id } = world.use(files).add({ content: makeFile('terms.docx', 'Payment in 90 days.') })
  // “Here it is” doesn't mention a review, so the card can appear only if the assistant remembers
  // its question. This requires the same world for both messages.
  const { text } = createAssistantAnswer({
    ...{ world, text: 'Here it is', threadId: 1, navigationToken: '', quickAction: '' },
    files: [world.use(files).get(id)],
    missingFiles: [],
  })
  expect(text).toContain('[[REVIEW_CARD:')
})
