/*
 * Checks how the phone numbers and email addresses of a business are divided among its people, the
 * business itself and "other". Most cases pass a whole business through the grouping and compare
 * the result as short lines of text, which also pins the order of people, details and sources. The
 * remaining tests cover the primary contact and the normalization of phone numbers, names and
 * profile URLs on which the matching relies.
 */
import { expect, test } from 'vitest'
import type { Business } from '../records.ts'
import { createContactDetail } from './contactDetail.ts'
import { getTeamMembersWithContacts, groupBusinessContacts } from './contacts.ts'
import { normalizePersonName, normalizeProfileUrl } from './findMatchingPerson.ts'

/**
 * Formats contact groups for comparison, for example as "Ana Ruiz: 555" and "business: 556 google,
 * 557".
 */
function formatGroups(business: Business): string[] {
  const groups = groupBusinessContacts(business)
  const formatDetails = (details: (typeof groups)['other']) =>
    details
      .map(({ value, personName, sources = [] }) =>
        [value, personName && `(${personName})`, ...sources].filter(Boolean).join(' '),
      )
      .join(', ')
  // The last two lines are present even if their groups are empty, which is why the expected
  // values contain "business: " with a trailing space.
  return [
    ...groups.people.map(({ person, details }) => `${person.name}: ${formatDetails(details)}`),
    `business: ${formatDetails(groups.business)}`,
    `other: ${formatDetails(groups.other)}`,
  ]
}

const ana = { name: 'Ana Ruiz', apollo_id: 'a1', linkedin: 'https://www.in.example/ana/' }

// In the first case, the primary number and two listed spellings share the key "phone|5550100112".
// Listed details are added before the primary one, so the spelling from `tel_link` is displayed
// and `google` comes last among the sources. The extension makes a separate key. In the team page
// case, "hi@x" is first put under "other", then added to the business as its primary address, and
// finally removed from "other".
test.each<[string, Business, string[]]>([
  [
    'different spellings of a phone number are merged, and the first one is displayed',
    {
      phone: '15550100112',
      phone_source: 'google',
      all_phones: [
        { number: '+1 (555) 010-0112', source: 'tel_link' },
        { number: '555.010.0112', source: 'google_places' },
        { number: '555-010-0112 ext 4', source: 'google_places' },
      ],
    },
    [
      'business: +1 (555) 010-0112 tel_link google_places google, 555-010-0112 ext 4 google_places',
      'other: ',
    ],
  ],
  [
    'names match despite titles and accents, but a single word doesn’t identify a person',
    {
      team_members: JSON.stringify([{ name: 'Ana Ruíz' }]),
      all_phones: [
        { number: '1', name: 'Dr. Ana Ruiz, MD' },
        { number: '2', person_name: 'Ana' },
      ],
    },
    ['Ana Ruíz: 1', 'business: ', 'other: 2 (Ana)'],
  ],
  [
    'an email address belongs to the person with the same profile, but not if the ids differ',
    {
      team_members: [ana],
      all_emails: [
        { email: 'a@x', linkedin: 'in.example/ana' },
        { email: 'b@x', name: 'Ana Ruiz', apollo_id: 'a2' },
      ],
    },
    ['Ana Ruiz: a@x', 'business: ', 'other: b@x (Ana Ruiz)'],
  ],
  [
    'a phone number isn’t assigned by name if two people have that name',
    {
      team_members: [{ name: 'Ana Ruiz' }, { name: 'ANA RUIZ, RN' }],
      all_phones: [{ number: '1', name: 'Ana Ruiz' }],
    },
    ['Ana Ruiz: ', 'ANA RUIZ, RN: ', 'business: ', 'other: 1 (Ana Ruiz)'],
  ],
  [
    'an email address from the team page is listed under “other”, unless it is the main one of the business',
    {
      email: 'hi@x',
      email_source: 'contact_page',
      all_emails: [
        { address: 'hi@x', source: 'team_page' },
        { address: 'team@x', source: 'team_page' },
      ],
    },
    ['business: hi@x contact_page', 'other: team@x team_page'],
  ],
  [
    'details of an accepted provider match belong to the person',
    {
      team_members: [
        {
          ...ana,
          apollo_review: {
            status: 'accepted',
            candidate: { phone_numbers: [{ number: '7' }], email: 'ANA@x' },
          },
          email: 'ana@x',
        },
      ],
    },
    ['Ana Ruiz: ana@x, 7', 'business: ', 'other: '],
  ],
  [
    'invalid lists are treated as empty',
    { team_members: '[{', all_phones: 'none', all_emails: { a: 1 }, email: ' ' },
    ['business: ', 'other: '],
  ],
])('contacts of a business: %s', (_, business, expected) => {
  expect(formatGroups(business)).toEqual(expected)
})

test('if no people are known at a business, its primary contact is listed, but not as a team member', () => {
  // Without `team_members`, the person comes from these two fields. The name is enough to be
  // listed, even without any phone number or email address.
  const business = { primary_contact_name: 'Ana Ruiz', primary_contact_title: 'Owner' }
  expect(formatGroups(business)[0]).toBe('Ana Ruiz: ')
  expect(getTeamMembersWithContacts(business)).toEqual([])
})

// A leading 1 is dropped if ten digits follow, up to the end or an extension. The second number
// also has eleven digits but starts with 2, so it is kept whole.
test.each([
  ['phone', '1 555 010 0112x3', 'phone|5550100112x3'],
  ['phone', '2 555 010 0112', 'phone|25550100112'],
  ['email', ' Hi@X.example ', 'email|hi@x.example'],
] as const)('contacts of a business: the %s “%s” has the key %s', (kind, value, key) => {
  expect(createContactDetail(kind, value)?.key).toBe(key)
})

test('normalizePersonName removes academic titles, and normalizeProfileUrl removes the protocol and rejects invalid URLs', () => {
  // The full stops and the comma are removed first, which leaves "dds rn" at the end, where
  // several titles are stripped at once.
  expect(normalizePersonName('Dr. Jo  Day, DDS. RN')).toBe('jo day')
  expect(normalizeProfileUrl('//www.in.example/Ana/')).toBe('in.example/ana')
  expect(normalizeProfileUrl('ftp://in.example/ana')).toBe('')
  // A host without a path doesn't point to a person, so it must not count as a profile that two
  // people share.
  expect(normalizeProfileUrl('in.example')).toBe('')
})
