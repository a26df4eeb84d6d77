/*
 * Builds the sample entries of a review list as one array of plain objects. Five older comparisons
 * are generated from pairs of title and file name and spread in between the entries that are
 * written out. Dates are day offsets, worked out once when the module is loaded. Files and
 * conversations are named by text alone, and nothing here checks that those names exist.
 */
import { daysFromNow } from '../dates.ts'

export interface SampleReview {
  kind: 'review' | 'comparison' | 'chat'
  title: string
  /**
   * A plain string, so the compiler catches no typing error. In this data 'saved' goes with chats
   * alone.
   */
  status: string
  happened_at: string
  /** Names of stored files: what was reviewed, and what came of it. */
  inputs?: string[]
  outputs?: string[]
  /** A document that exists for its review alone. */
  sample?: 'subcontract' | 'chapel'
  /** Whoever ran it is somebody else, so that the user can't delete it. */
  isForeign?: boolean
  /**
   * The answer of a chat, as Markdown.
   */
  body?: string
  /**
   * Independent of `status`: the chat that has an error is 'saved', while the 'failed' review has
   * none.
   */
  error?: string
  /** The title of the conversation that the answer belongs to. */
  conversation?: string
}

/**
 * Line breaks and indentation inside the backticks are part of the text, so the table rows have to
 * start at the margin. The last column is the difference: 56 ordered less 49 needed leaves 7.
 */
const ORDER_CHECK = `The order fits the roof, with one gap.

| Item | Ordered | Needed | |
| --- | ---: | ---: | --- |
| Shingles, bundles | 56 | 49 | 7 to spare |
| Flashing, pieces | 12 | 12 | fits |
| Drip edge, ft | 0 | 140 | **missing** |

Add the drip edge before Thursday: it comes with the same delivery.`

/**
 * The position of a pair decides its date and its owner, so inserting one moves those after it
 * back a week and flips their `isForeign`.
 */
const OLDER_COMPARISONS: [title: string, document: string][] = [
  ['Photo of the chimney against the offer', 'chimney.png'],
  ['Safety briefing against the rules of the site', 'safety-briefing.pptx'],
  ['Crew plan against the hours on the invoice', 'crew-plan.csv'],
  ['Letter to the neighbours against the city’s rules', 'notice-to-neighbours.md'],
  ['Street plan against the permit', 'harbor-street.svg'],
]

/**
 * Written from newest to oldest. The generated comparisons fall on days -36, -43, -50, -57 and
 * -64, which fits between the neighbours at -30 and -130; the second and fourth are foreign.
 */
export const SAMPLE_REVIEWS: SampleReview[] = [
  {
    kind: 'review',
    title: 'Permit 771 against the building code',
    status: 'in_progress',
    happened_at: daysFromNow(0, '08:10'),
    inputs: ['permit-scan.pdf'],
  },
  {
    kind: 'comparison',
    title: 'Crew plan against the price list',
    status: 'awaiting_confirmation',
    happened_at: daysFromNow(-1, '16:40'),
    inputs: ['crew-plan.csv', 'price-list.xlsx'],
  },
  {
    kind: 'chat',
    title: 'Is anything missing from the Harbor Street order?',
    status: 'saved',
    happened_at: daysFromNow(-1, '09:45'),
    inputs: ['material-order.csv', 'price-list.xlsx'],
    body: ORDER_CHECK,
    conversation: 'Harbor Street: order list',
  },
  {
    kind: 'review',
    title: 'Subcontract for Harbor Street',
    status: 'completed',
    happened_at: daysFromNow(-2, '10:15'),
    sample: 'subcontract',
  },
  {
    kind: 'comparison',
    title: 'Material order against the winter prices',
    status: 'completed',
    happened_at: daysFromNow(-3, '14:20'),
    inputs: ['price-list.xlsx'],
    outputs: ['material-order.csv'],
  },
  {
    kind: 'review',
    title: 'Floor plans of the Dunmore Hill chapel',
    status: 'failed',
    happened_at: daysFromNow(-15, '10:05'),
    inputs: ['damaged-plans.pdf'],
  },
  {
    kind: 'review',
    title: 'Contract with Alder Roofing Supply',
    status: 'completed',
    happened_at: daysFromNow(-20, '11:30'),
    inputs: ['supplier-contract.docx'],
  },
  {
    kind: 'chat',
    title: 'Does the insurance cover steep roofs?',
    status: 'saved',
    happened_at: daysFromNow(-22, '15:15'),
    inputs: ['insurance-2026.txt'],
    body: 'It does, **up to 40 feet**. Scaffolding is not part of the policy: the rental company insures it.',
    isForeign: true,
  },
  {
    kind: 'chat',
    title: 'Questions for the safety briefing',
    status: 'saved',
    happened_at: daysFromNow(-30, '07:50'),
    error: 'The conversation of this review was deleted. The answer went with it.',
  },
  ...OLDER_COMPARISONS.map(([title, document], position): SampleReview => ({
    kind: 'comparison',
    title,
    status: 'completed',
    happened_at: daysFromNow(-36 - 7 * position, '13:00'),
    inputs: [document],
    isForeign: position % 2 === 1,
  })),
  {
    kind: 'review',
    title: 'Building terms for the Dunmore Hill chapel',
    status: 'completed',
    happened_at: daysFromNow(-130, '09:30'),
    sample: 'chapel',
  },
  {
    kind: 'review',
    title: 'Licence of the City of Port Alder',
    status: 'completed',
    happened_at: daysFromNow(-400, '09:00'),
    inputs: ['business-licence.pdf'],
  },
]
