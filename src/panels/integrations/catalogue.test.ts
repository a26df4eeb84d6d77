/*
 * Checks how a catalog response becomes the sorted list of services, and which default sentences
 * describe the assistant's abilities. The inputs are plain objects that pass through
 * `readCatalogue` or `readIntegration` first, so each case names only the fields it is about and
 * the readers fill in the rest. `listEntries` shortens each service to one line of text, which
 * keeps the table of cases readable.
 */
import { expect, test } from 'vitest'
import { getAssistantLimitations, getAssistantCapabilities } from './capabilities.ts'
import { listIntegrations, readCatalogue, readIntegration } from './catalogue.ts'

/**
 * Bitbucket is removed because `listIntegrations` adds it even to an empty catalog; otherwise each
 * case would have to expect it.
 */
const listEntries = (catalogue: object) =>
  listIntegrations(readCatalogue(catalogue))
    .filter(({ key }) => key !== 'bitbucket')
    .map(({ key, name, category }) => `${name} (${key}) in ${category}`)

/**
 * Without a category, the field is left out altogether rather than set to `undefined`, as in a
 * response that doesn't contain it.
 */
const createUserCatalogue = (key: string, category?: string) => ({
  user_integrations: { [key]: { name: 'Own', ...(category && { category }) } },
})
/**
 * The name differs from the one in the user's catalog, so a result shows which of the two
 * connections was used.
 */
const createCompanyCatalogue = (key: string, category?: string) => ({
  company_integrations: { [key]: { name: 'Shared', ...(category && { category }) } },
})

// Each case consists of a description, a response and the expected lines. A case can also show
// that an entry is dropped: `gone: null` must not appear in the list.
test.each<[what: string, catalogue: object, expected: string[]]>([
  [
    'the user’s own mailboxes are always in the category “email”',
    createUserCatalogue('gmail', 'crm'),
    ['Own (gmail) in email'],
  ],
  [
    'shared services are in the category from the service',
    createCompanyCatalogue('gmail', 'crm'),
    ['Shared (gmail) in crm'],
  ],
  [
    'a shared connection replaces the user’s own one',
    { ...createUserCatalogue('slack'), ...createCompanyCatalogue('slack', 'crm') },
    ['Shared (slack) in communication'],
  ],
  [
    'industry-specific services are always in the category “verticals”',
    createCompanyCatalogue('jobnimbus', 'crm'),
    ['Shared (jobnimbus) in verticals'],
  ],
  [
    'a shared connection to Discord is never listed',
    createCompanyCatalogue('discord', 'communication'),
    [],
  ],
  [
    'the user’s own connection to Discord is listed',
    createUserCatalogue('discord', 'communication'),
    ['Own (discord) in communication'],
  ],
  [
    'a service without a category is in “other”',
    createCompanyCatalogue('fax'),
    ['Shared (fax) in other'],
  ],
  [
    'a service without a name is named after its key',
    { company_integrations: { big_fax: { category: 'crm' }, gone: null } },
    ['Big Fax (big_fax) in crm'],
  ],
  [
    'sorted by name, with “2” before “10”',
    {
      company_integrations: {
        b: { name: 'Desk 10', category: 'crm' },
        c: { name: 'élan', category: 'crm' },
        a: { name: 'desk 2', category: 'crm' },
        d: { name: 'Folio', category: 'crm' },
      },
    },
    ['desk 2 (a) in crm', 'Desk 10 (b) in crm', 'élan (c) in crm', 'Folio (d) in crm'],
  ],
])('listing integrations: %s', (_, catalogue, expected) => {
  // `toEqual` compares the order too, which is what the sorting case relies on.
  expect(listEntries(catalogue)).toEqual(expected)
})

test('Google Chat and Bitbucket are always listed as coming soon', () => {
  // The response claims that Google Chat is connected and doesn't mention Bitbucket, so the test
  // covers both an overridden status and an added service.
  const catalogue = readCatalogue({
    company_integrations: { google_chat: { name: 'Chat', connection_status: 'connected' } },
  })
  // `toMatchObject` ignores fields not named here, but the number and order of services must
  // match. "Bitbucket" sorts before "Chat".
  expect(listIntegrations(catalogue)).toMatchObject([
    { key: 'bitbucket', connection_status: 'coming_soon' },
    { key: 'google_chat', connection_status: 'coming_soon' },
  ])
})

test('planned integrations list different capabilities and more limitations of the assistant than active ones', () => {
  // The record has no `chat_cannot`, so the defaults apply. For an active service, only the
  // sentence about raw provider APIs remains.
  expect(getAssistantLimitations(readIntegration({ connection_status: 'active' }))).toHaveLength(1)
  expect(
    getAssistantLimitations(
      readIntegration({ connection_status: 'coming_soon', category: 'finance' }),
    ),
  ).toHaveLength(3)
  // The category is `finance`, which has its own capabilities. Expecting the setup sentence proves
  // that the planned status takes precedence.
  expect(
    getAssistantCapabilities(
      readIntegration({ connection_status: 'coming_soon', category: 'finance' }),
    )[0],
  ).toMatch(/^Show setup status/)
})
