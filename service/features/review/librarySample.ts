/*
 * Provides the reviews that the library contains at the start. They refer to files by name and to
 * conversations by title, and the library replaces these with ids when it fills its table. Times
 * are relative to the current day, so the samples keep their age whenever the program is started.
 */
import { dateTimeFromNow } from '../../company/dates.ts'

export interface SampleReview {
  /**
   * Comparisons are missing here because the library derives them from the runs of routines.
   */
  kind: 'review' | 'chat'
  title: string
  /**
   * Has to match one of the library's status patterns. Otherwise the review is listed only when
   * all statuses are requested.
   */
  status: string
  happened_at: string
  /**
   * Names of the reviewed files (`inputs`), and of the files that the review has created
   * (`outputs`).
   */
  inputs?: string[]
  /**
   * None of the samples below sets this, and the library then uses an empty list.
   */
  outputs?: string[]
  /** Name of a generated document that was reviewed instead of a stored file. */
  sample?: 'subcontract' | 'chapel'
  /** Whether another user has started the review. The signed-in user can't delete it then. */
  isForeign?: boolean
  /**
   * The saved answer in Markdown, for reviews from the chat.
   */
  body?: string
  /**
   * Explains why there is no answer to show, as in the sample whose conversation was deleted.
   */
  error?: string
  /** Title of the conversation that contains the saved answer. */
  conversation?: string
}

/**
 * The figures have to agree with each other: 56 - 49 leaves 7 bundles to spare, and none of the
 * 140 feet of drip edge is ordered.
 */
const ORDER_CHECK = `The order covers the roof, with one gap.

| Item | Ordered | Needed | |
| --- | ---: | ---: | --- |
| Shingles, bundles | 56 | 49 | 7 to spare |
| Flashing, pieces | 12 | 12 | fits |
| Drip edge, ft | 0 | 140 | **missing** |

Add the drip edge before Thursday so it comes with the same delivery.`

/**
 * The tests look up both generated documents and the review in progress in this list, so those
 * entries can't be removed without changing the tests.
 */
export const SAMPLE_REVIEWS: SampleReview[] = [
  {
    kind: 'review',
    title: 'Permit 771 against the building code',
    status: 'in_progress',
    happened_at: dateTimeFromNow(0, '08:10'),
    inputs: ['permit-scan.pdf'],
  },
  {
    kind: 'chat',
    title: 'Is anything missing from the Harbor Street order?',
    status: 'saved',
    happened_at: dateTimeFromNow(-1, '09:45'),
    inputs: ['material-order.csv', 'price-list.xlsx'],
    body: ORDER_CHECK,
    conversation: 'Harbor Street: order list',
  },
  {
    kind: 'review',
    title: 'Subcontract for Harbor Street',
    status: 'completed',
    happened_at: dateTimeFromNow(-2, '10:15'),
    sample: 'subcontract',
  },
  {
    kind: 'review',
    title: 'Floor plans of the Dunmore Hill chapel',
    status: 'failed',
    happened_at: dateTimeFromNow(-15, '10:05'),
    inputs: ['damaged-plans.pdf'],
  },
  {
    kind: 'review',
    title: 'Contract with Alder Roofing Supply',
    status: 'completed',
    happened_at: dateTimeFromNow(-20, '11:30'),
    inputs: ['supplier-contract.docx'],
  },
  {
    kind: 'chat',
    title: 'Does the insurance cover steep roofs?',
    status: 'saved',
    happened_at: dateTimeFromNow(-22, '15:15'),
    inputs: ['insurance-2026.txt'],
    body: 'It does, **up to 40 feet**. Scaffolding is not part of the policy: the rental company insures it.',
    isForeign: true,
  },
  {
    kind: 'chat',
    title: 'Questions for the safety briefing',
    status: 'saved',
    happened_at: dateTimeFromNow(-30, '07:50'),
    error: 'This review’s conversation was deleted, along with the answer.',
  },
  {
    kind: 'review',
    title: 'Building terms for the Dunmore Hill chapel',
    status: 'completed',
    happened_at: dateTimeFromNow(-130, '09:30'),
    sample: 'chapel',
  },
  {
    kind: 'review',
    title: 'License of the City of Port Alder',
    status: 'completed',
    happened_at: dateTimeFromNow(-400, '09:00'),
    inputs: ['business-license.pdf'],
  },
]
