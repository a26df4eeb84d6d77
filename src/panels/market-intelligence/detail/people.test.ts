/*
 * Tests the logic behind contact lookups, phone status and saving, without rendering components or
 * sending requests. The lookup tests go through `runContactCheck`, which runs the real lookup loop
 * with prepared answers and records what it reports. The other tests pass small objects directly
 * to the functions and compare their results.
 */
import { expect, test, vi } from 'vitest'
import {
  lookUpContactDetails,
  getContactLookupConfirmationText,
  buildContactLookupRequestBody,
  type ContactLookupResponse,
} from './contactLookup.ts'
import { removeSupportHints, getPhoneLookupStatus } from './people.ts'
import {
  getProposedChanges,
  canLinkContactToLead,
  readSavePreview,
  type SavePreview,
} from './savePreview.ts'

/**
 * Three people, so every lookup that isn't stopped needs three answers, and progress messages
 * count "of 3".
 */
const people = ['Ana Ruiz', 'Theo', 'Ruth van Dam'].map((name) => ({ name }))

/**
 * Starts the lookup and returns at once. Callers must await `done` before they check the recorded
 * arrays, which fill up while the lookup runs.
 */
function runContactCheck(answers: (ContactLookupResponse | Error)[], isClosed = () => false) {
  const messages: string[] = []
  const checked: string[] = []
  const send = vi.fn(async () => {
    // Takes answers from the front of the caller's array. Once it's empty, a person gets `{}`,
    // which counts as processed but not as saved, since `provider_called` isn't false.
    const answer = answers.shift() ?? {}
    // Rejects the promise of `send`, so the lookup goes through its failure branch.
    if (answer instanceof Error) throw answer
    return answer
  })
  const done = lookUpContactDetails(
    people,
    { label: 'Check email' },
    {
      send,
      showProgress: (text) => void messages.push(text),
      showPersonStatus: () => {},
      onLookedUp: ({ name = '' }) => void checked.push(name),
      isClosed,
    },
  )
  return { done, messages, checked, send }
}

test('checking several contacts stops at the first failure, and keeps the results of the contacts checked before', async () => {
  const { done, messages, checked, send } = runContactCheck([
    {},
    new Error('The provider is busy.'),
  ])
  await done
  // Ana succeeds and Theo fails, so Ruth's request is never sent.
  expect(send).toHaveBeenCalledTimes(2)
  expect(checked).toEqual(['Ana Ruiz'])
  // Theo isn't counted as processed, because an answer is only added after its request succeeds.
  expect(messages.at(-1)).toBe('1 of 3 processed. Stopped at Theo. See their result for details.')
})

test('a contact check doesn’t look up more people after the panel has closed', async () => {
  let isOver = false
  const { done, send } = runContactCheck([{}, {}], () => isOver)
  // The loop has already passed its first check and called `send` before `runContactCheck`
  // returned. Ana's lookup therefore completes, and the check before Theo ends the loop.
  isOver = true
  await done
  expect(send).toHaveBeenCalledTimes(1)
})

// The first case has only saved results and gets its own sentence. In the second, one of three is
// saved, and the two statuses are counted separately.
test.each<[ContactLookupResponse[], string]>([
  [
    [{ provider_called: false }, { provider_called: false }, { provider_called: false }],
    'Showing saved lookup results for 3 people. No new lookup was submitted.',
  ],
  [
    [{ provider_called: false }, { status: 'needs_review' }, { status: 'no_match' }],
    '3 contact checks processed (1 saved). 1 need review. 1 without a provider match.',
  ],
])('a contact check with the results %j shows a summary', async (answers, sentence) => {
  const { done, messages } = runContactCheck(answers)
  await done
  expect(messages.at(-1)).toBe(sentence)
})

test('a contact check asks for confirmation with its cost, and says whether completed checks are reused', () => {
  // With phone numbers, each person costs 9 credits: 3 × 9 = 27.
  expect(getContactLookupConfirmationText(3, { label: '', phones: true })).toContain(
    'approximately 27 Apollo',
  )
  // The `s` flag lets a dot match line breaks, so at least three must come before "reused". The
  // text has four, because blank lines separate its three parts.
  expect(getContactLookupConfirmationText(1, { label: '' })).toMatch(
    /^Check 1 selected contact\?.*\n.*\n.*\n.*reused/s,
  )
  // `broader` takes precedence over `recheck` in the notice, and replaces the credit estimate with
  // a warning about varying charges.
  const broader = getContactLookupConfirmationText(2, { label: '', broader: true, recheck: true })
  expect(broader).toContain('Their charges vary')
  expect(broader).not.toContain('reused')
})

test('looking up a person’s contact details sends the first and last name separately', () => {
  // Outer spaces are trimmed and the double space counts as one separator. The first word becomes
  // the first name, and the rest is joined to "van Dam".
  expect(buildContactLookupRequestBody({ name: ' Ruth  van Dam ' }, { label: '' })).toMatchObject({
    first_name: 'Ruth',
    last_name: 'van Dam',
  })
  expect(buildContactLookupRequestBody({ name: 'Theo' }, { label: '' }).last_name).toBe('')
})

test('the phone lookup status of a person explains why a number that was found isn’t shown, and is null if no lookup was made', () => {
  // Any non-empty check time counts as checked. The status says "found", but `details` contains no
  // phone.
  const person = { apollo_phone_checked_at: 'x', apollo_phone_status: 'found' }
  expect(getPhoneLookupStatus({ person, details: [] })).toContain('does not identify the number')
  expect(getPhoneLookupStatus({ person: {}, details: [] })).toBeNull()
})

test('technical notes and advice to contact support are removed from the errors of a contact check', () => {
  const text = 'No match. Existing details are preserved. No replacement lookup was submitted.'
  // The support sentence is optional in the pattern, so both texts end up the same. The pattern
  // only matches at the end of the text.
  expect(removeSupportHints(`${text} Contact support with reference 12ab-9.`)).toBe('No match.')
  expect(removeSupportHints(text)).toBe('No match.')
})

test('saving a business: only fields that would change can be selected', () => {
  // Budget 5 equals the saved "5", and the empty email and null notes offer nothing to save. That
  // leaves the phone and the job title, whose missing current value becomes an empty string.
  const choices = getProposedChanges(
    { budget: 5, phone: '2', email: '', notes: null, job_title: 'Owner' },
    { budget: '5', phone: '1' },
  )
  expect(
    choices.map(({ label, currentValue, newValue }) => [label, currentValue, newValue]),
  ).toEqual([
    ['phone', '1', '2'],
    ['job title', '', 'Owner'],
  ])
})

test('saving a business: contacts can’t be linked to an archived lead', () => {
  // Lead and contact are editable in both previews, so only `archived_at` can change the answer.
  const createSavePreview = (lead: object) =>
    readSavePreview({
      lead_allowed: true,
      lead: { can_edit: true, ...lead },
      contacts: [{ key: 'a', name: 'Ana', can_edit: true }],
    })
  const isLinkable = (found: SavePreview) => canLinkContactToLead(found, found.contacts[0]!)
  expect(isLinkable(createSavePreview({ archived_at: null }))).toBe(true)
  expect(isLinkable(createSavePreview({ archived_at: 'x' }))).toBe(false)
})
