/*
 * Tests the functions of the guided setup that work without rendering: finding URLs, building the
 * request, detecting stale suggestions, and formatting hours and labels. The inputs are mostly
 * edge cases, such as null, blank text and incomplete hours.
 */
import { expect, test } from 'vitest'
import { formatBusinessHours } from './businessHours.ts'
import { buildSetupContext, hasSetupContent, setupFieldLabel } from './fields.ts'
import { isSuggestionStale, type GuidedSetupRun } from './run.ts'
import {
  extractUrls,
  isSetupSourceComplete,
  INITIAL_SOURCE_VALUES,
  SETUP_QUESTIONS,
  getSetupRequestBody,
} from './source.ts'

test.each([
  ['see (https://a.example/about), and https://a.example/about', ['https://a.example/about']],
  ['acme.example', ['https://acme.example/']],
  ['our site', []],
  ['<http://b.example;>\nhttps://c.example', ['http://b.example', 'https://c.example']],
])('the guided setup finds the web addresses in "%s"', (text, addresses) => {
  expect(extractUrls(text)).toEqual(addresses)
})

test('the guided setup only sends the data of the selected source', () => {
  // Only the second answer has content, so the text should consist of the second question and
  // "Sailing". The blank answers are dropped.
  const values = { ...INITIAL_SOURCE_VALUES, text: 'private', answers: ['', 'Sailing', ' ', ''] }
  const createBody = (source: typeof INITIAL_SOURCE_VALUES.source) =>
    getSetupRequestBody(
      'profile',
      0,
      { ...values, source },
      { bio: null, title: 'Roofer', on: true },
    )
  // The company ID 0 is sent as null, and the bio's null as an empty string.
  expect(createBody('questions')).toMatchObject({
    company_id: null,
    text: `${SETUP_QUESTIONS[1]}: Sailing`,
    context: { bio: '', title: 'Roofer' },
  })
  expect(createBody('sent').text).toBe('')
  // The mailbox is chosen, but `hasConsent` is still false from the initial values.
  expect(isSetupSourceComplete({ ...values, source: 'sent', mailbox: 'a' })).toBe(false)
})

test('a suggestion of the guided setup is stale if its form field was changed after the review started', () => {
  const run = { context: { title: 'Roofer' } } as unknown as GuidedSetupRun
  const createSuggestion = (kind: string, name: string) => ({
    kind,
    values: { [name]: 'Owner' },
    basis: '',
    quote: '',
    source_id: '',
  })
  const isStale = (kind: string, name: string, form: object) =>
    isSuggestionStale(createSuggestion(kind, name), run, form as Record<string, unknown>)
  expect(isStale('field', 'title', { title: 'Roofer' })).toBe(false)
  expect(isStale('field', 'title', { title: 'Boss' })).toBe(true)
  // The context has no bio and the form has null. Both are compared as empty text, so nothing has
  // changed.
  expect(isStale('field', 'bio', { bio: null })).toBe(false)
  // Products add a row instead of filling in a field, so a changed title doesn't matter.
  expect(isStale('product', 'title', { title: 'Boss' })).toBe(false)
})

test.each([
  ['{"mon":{"open":"09:00","close":"17:30"}}', 'Monday: 9:00 AM – 5:30 PM'],
  [
    '{"sun":{"closed":true},"sat":{"open":"18:00","close":"02:00"}}',
    'Saturday: 6:00 PM – 2:00 AM (next day)\nSunday: Closed',
  ],
  ['{"mon":{"open":"09:00"}}', 'Not filled in'],
  ['soon', 'Not filled in'],
  ['{}', 'Not filled in'],
])('the business hours %s are shown in a readable form', (stored, shown) => {
  expect(formatBusinessHours(stored)).toBe(shown)
})

test('the guided setup labels fields, and recognizes forms that are already filled in', () => {
  expect(setupFieldLabel('prefer_not_to_say')).toBe('Prefer not to say')
  expect(hasSetupContent('company', { phone: ' ', website: 'a.example' })).toBe(true)
  // The website isn't a key field of the profile, and the bio is blank.
  expect(hasSetupContent('profile', { website: 'a.example', bio: '  ' })).toBe(false)
  expect(buildSetupContext('company', { founded: 1998, tags: [] })).toEqual({ founded: '1998' })
})
