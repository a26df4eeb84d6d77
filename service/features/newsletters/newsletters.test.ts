/*
 * Tests newsletters through the assistant’s chat, and then checks the outcome in the drafts table
 * and the mailing service. Each test creates its own world, so drafts from one conversation can’t
 * affect another. The messages build on each other, so their order matters.
 */
import { expect, test } from 'vitest'
import { askAssistant } from '../../assistant/askAssistant.ts'
import { createWorld } from '../../world/world.ts'
import audiences from '../publishing/audiences.ts'
import newsletterDrafts from './drafts.ts'
import mailingService from './mailing.ts'

test('a newsletter can be written, approved and sent in a conversation', () => {
  const world = createWorld([])
  const drafts = world.use(newsletterDrafts)
  // Reads a new overview on each call. The sample data already has sent newsletters, so the test
  // compares with the count from before.
  const countSentNewsletters = () => world.use(mailingService).getOverview().reports.length
  const before = countSentNewsletters()
  askAssistant(world, 'Write a newsletter about snow')
  // The table sorts by descending id, so the first draft is the one just written. The fallback
  // only keeps the destructuring from failing on an empty list.
  const [{ id } = { id: 0 }] = drafts.all()
  expect(askAssistant(world, 'Approve it')).toContain('still has a blank')
  askAssistant(world, 'Change the text to: Snow is heavy.\n\nCall us when a door sticks.')
  // The blank line in the request splits the text into two blocks, and the heading stays. An image
  // block would show up as false and fail the comparison.
  expect(drafts.get(id).blocks.map((block) => block.kind === 'text' && block.text)).toEqual([
    'Snow',
    'Snow is heavy.',
    'Call us when a door sticks.',
  ])
  expect(askAssistant(world, 'Approve the newsletter Snow')).toContain(
    'Should I send it to Customers, 214 subscribers?',
  )
  // Approval alone must not send anything: the status changes, but the count stays the same until
  // the user says yes.
  expect([drafts.get(id).status, countSentNewsletters()]).toEqual(['approved', before])
  askAssistant(world, 'yes')
  // Sending removes the draft and adds exactly one report.
  expect([drafts.find(id), countSentNewsletters()]).toEqual([undefined, before + 1])
})

// Each row holds a request, the user’s answer, and the expected subject and audience. The audience
// can come from the request (row one) or the answer (rows three and four), and row two expects
// Customers though neither names it.
test.each([
  [
    'Create a Mailchimp provider draft for Neighbors. Ask for subject and preview text before writing.',
    'Subject: Is your roof ready?',
    'Is your roof ready?',
    'Neighbors',
  ],
  [
    'Draft a newsletter for my selected Mailchimp audience. Ask me for the goal before creating anything.',
    'More inspections',
    'More inspections',
    'Customers',
  ],
  [
    'Use the Mailchimp template 4101 (One column) as the starting point for a newsletter draft. Ask me which audience, subject, preview text, and content direction before creating anything.',
    'Neighbors, Free roof checks, Now in April, one photo',
    'Free roof checks',
    'Neighbors',
  ],
  [
    'Help me plan newsletter content using imported Quorvin email template #12 (Spring). Ask for the audience and campaign if they are not already clear.',
    'Neighbors, spring checks',
    'Neighbors, spring checks',
    'Neighbors',
  ],
])(
  'after “%s”, the assistant asks for a subject and names the newsletter after the answer',
  (wish, answer, subject, audience) => {
    const world = createWorld([])
    askAssistant(world, wish)
    askAssistant(world, answer)
    const [draft] = world.use(newsletterDrafts).all()
    // With optional chaining, a missing draft fails as a readable mismatch instead of a TypeError.
    expect([draft?.subject, world.use(audiences).find(draft?.list_id)?.name]).toEqual([
      subject,
      audience,
    ])
  },
)
