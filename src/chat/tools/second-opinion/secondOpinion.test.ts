import { expect, test } from 'vitest'
import type { Role } from '../../../lib/session.ts'
import { getAvailableReviewerModels, toggleReviewer } from './reviewers.ts'
import {
  buildSecondOpinionSummary,
  createFailedReview,
  refersToEarlierMessages,
  type Review,
} from './reviews.ts'

test.each([
  ['Can you fix my code?', true],
  ['Before we start', true],
  ['What did you say EARLIER?', true],
  ['What is on the files list?', false],
  ['What came of the hours from them?', false],
  ['Mystery tour', false],
])('the question “%s” seems to refer to earlier messages: %s', (question, expected) => {
  expect(refersToEarlierMessages(question)).toBe(expected)
})

test('the model that has been selected for the chat isn’t offered as a reviewer for second opinions', () => {
  expect(getAvailableReviewerModels({ models: [] }, 'gpt-5.6-luna').map(({ id }) => id)).toEqual([
    'qv-2',
    'qv-1',
    'claude-sonnet-4-6',
  ])
})

test.each([
  ['admin', 'abcd', 'abc'],
  ['staff', 'abca', 'bc'],
  ['client', 'ab', 'b'],
  ['super_admin', 'abb', ''],
] as [Role, string, string][])(
  'selecting reviewers for a second opinion: for the role %s, clicking %s selects %s',
  (role, presses, expected) => {
    const press = (chosen: readonly string[], id: string) => toggleReviewer(chosen, id, role)
    expect(Array.from(presses).reduce(press, []).join('')).toBe(expected)
  },
)

test('the summary of a second opinion contains the result of each reviewer', () => {
  const review: Review = {
    ...createFailedReview(''),
    name: 'Quick',
    verdict: 'partial',
    agreement: 60,
    summary: 'Check the dates.',
    incorrect: ['One', 'Two', 'Three'],
    missing: ['The deposit'],
  }
  const consensus = { agreement: null, verdict: 'partial', summary: 'Nearly.' }
  const reviews = [review, createFailedReview('No answer')]
  expect(buildSecondOpinionSummary({ reviews, consensus })).toBe(`📋 **Second Opinion Review**

I asked 2 other AI models to review your answer:

**Quick (60% agree):** Check the dates.
- Concerns: One; Two
- Suggested additions: The deposit

**Error:** Could not complete review.

**Consensus:** Nearly.

Can you address these points?`)
  expect(buildSecondOpinionSummary({ reviews, consensus: null })).toBe('')
})
