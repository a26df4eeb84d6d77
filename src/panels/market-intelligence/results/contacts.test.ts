import { expect, test } from 'vitest'
import type { Business } from '../records.ts'
import { createDetail, groupContacts, getNameKey, getProfileKey } from './contacts.ts'

/** Formats the groups as text: "Ana Ruiz: 555", "business: 556 google, 557". */
function told(business: Business, fallback?: boolean): string[] {
  const groups = groupContacts(business, fallback)
  const say = (details: (typeof groups)['other']) =>
    details
      .map(({ value, label, sources = [] }) =>
        [value, label && `(${label})`, ...sources].filter(Boolean).join(' '),
      )
      .join(', ')
  return [
    ...groups.people.map(({ person, details }) => `${person.name}: ${say(details)}`),
    `business: ${say(groups.business)}`,
    `other: ${say(groups.other)}`,
  ]
}

const ana = { name: 'Ana Ruiz', apollo_id: 'a1', linkedin: 'https://www.in.example/ana/' }

test.each<[string, Business, string[]]>([
  [
    'one number in many spellings is one, as it was written first',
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
    'titles and accents don’t part a person from their number, and a single word names nobody',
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
    'the same profile counts, another id never does',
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
    'a name that two have belongs to neither',
    {
      team_members: [{ name: 'Ana Ruiz' }, { name: 'ANA RUIZ, RN' }],
      all_phones: [{ number: '1', name: 'Ana Ruiz' }],
    },
    ['Ana Ruiz: ', 'ANA RUIZ, RN: ', 'business: ', 'other: 1 (Ana Ruiz)'],
  ],
  [
    'an address of the team page stands among the others, unless it is the business’s own',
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
    'what an accepted match brought belongs to the person',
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
    'lists that can’t be read are empty',
    { team_members: '[{', all_phones: 'none', all_emails: { a: 1 }, email: ' ' },
    ['business: ', 'other: '],
  ],
])('%s', (_, business, expected) => {
  expect(told(business)).toEqual(expected)
})

test('the primary contact is listed if no people are known, but only if requested', () => {
  const business = { primary_contact_name: 'Ana Ruiz', primary_contact_title: 'Owner' }
  expect(told(business)[0]).toBe('Ana Ruiz: ')
  expect(groupContacts(business, false).people).toEqual([])
})

test.each([
  ['phone', '1 555 010 0112x3', 'phone|5550100112x3'],
  ['phone', '2 555 010 0112', 'phone|25550100112'],
  ['email', ' Hi@X.example ', 'email|hi@x.example'],
] as const)('the %s %s gets the key %s', (kind, value, key) => {
  expect(createDetail(kind, value)?.key).toBe(key)
})

test('names and profile addresses match in different spellings', () => {
  expect(getNameKey('Dr. Jo  Day, DDS. RN')).toBe('jo day')
  expect(getProfileKey('//www.in.example/Ana/')).toBe('in.example/ana')
  expect(getProfileKey('ftp://in.example/ana')).toBe('')
  expect(getProfileKey('in.example')).toBe('')
})
