/*
 * Tests the prompt catalog and the functions that filter it. Most checks run against the real
 * catalog, so the expected numbers are totals that change when prompts, groups or rules are
 * edited. The last section covers the detection of connected tools and replaces `fetch` with a
 * stub.
 */
import { describe, expect, test, vi } from 'vitest'
import type { SessionData } from '../../../lib/session.ts'
import { PROMPT_CATALOG } from './catalog.ts'
import { connectedIntegrationKeys, loadConnectedToolKeys } from './connectedTools.ts'
import { findAvailablePrompts } from './findAvailablePrompts.ts'
import { PROMPT_GROUP_ORDER } from './groups.ts'
import { integrationPrompts } from './integrationPrompts.ts'

describe('prompt catalog', () => {
  test('the prompts in the catalog have texts of the right length, with short placeholders for the user', () => {
    // The pairs are the least and greatest number of characters, both allowed: a label with 43
    // characters passes, one with 44 fails.
    const lengths = { label: [8, 43], prompt: [14, 254], description: [25, 123] } as const
    const faults = PROMPT_CATALOG.flatMap((entry) => {
      const wrong = Object.entries(lengths).filter(([name, [least, most]]) => {
        const text = entry[name as keyof typeof lengths]
        return text.length < least || text.length > most || text !== text.trim()
      })
      // A placeholder is bracketed text without inner brackets. Once these are removed, no bracket
      // may remain, so "[name" and "[a [b]]" are both faults, as are more than five placeholders
      // in one prompt.
      const blanks = entry.prompt.match(/\[[^[\]]+\]/g) ?? []
      const isOdd = /[[\]]/.test(entry.prompt.replaceAll(/\[[^[\]]+\]/g, '')) || blanks.length > 5
      // Returning the ID rather than a boolean makes a failed assertion list the faulty prompts.
      return wrong.length > 0 || isOdd ? [entry.id] : []
    })
    expect(faults).toEqual([])
    // The set counts a repeated ID once, so giving one prompt the ID of another would lower the
    // size to 270.
    expect(new Set(PROMPT_CATALOG.map(({ id }) => id)).size).toBe(271)
    expect(PROMPT_CATALOG.filter(({ mode }) => mode === 'send')).toHaveLength(134)
  })

  test('the prompt library displays 43 of the 50 groups in the catalog', () => {
    expect(PROMPT_GROUP_ORDER).toHaveLength(43)
    // The seven groups beyond the 43 displayed ones are those in HIDDEN_GROUPS.
    expect(new Set(PROMPT_CATALOG.map(({ group }) => group)).size).toBe(50)
  })
})

describe('example prompts for a connected service', () => {
  // A row holds service keys separated by spaces, then the expected counts for client, staff and
  // individual_pro, in that order. For example, "github" expects 4 prompts for a client and 5 for
  // the other two roles.
  test.each([
    [
      'asana trello clio jira zoho hubspot slack square stripe paypal teams:microsoft_teams',
      0,
      5,
      5,
    ],
    ['google_drive onedrive dropbox', 5, 5, 5],
    ['github', 4, 5, 5],
    ['gmail', 10, 10, 10],
    ['imap outlook_email', 13, 13, 13],
    ['google_calendar outlook_calendar', 11, 11, 11],
    ['harvest upwork paymo', 0, 5, 6],
    ['quickbooks', 0, 6, 6],
    ['zoho_people', 0, 4, 4],
    ['unknown', 0, 0, 0],
  ])(
    'a connected service has the right number of example prompts for each role: %s',
    (keys, ...counts) => {
      // Only the part after a colon is used as the key, so "teams:microsoft_teams" looks up
      // "microsoft_teams". A name without a colon is used whole.
      for (const key of keys.split(' ').map((name) => name.split(':').at(-1) ?? ''))
        expect(
          ['client', 'staff', 'individual_pro'].map((role) => integrationPrompts(key, role).length),
        ).toEqual(counts)
    },
  )

  test('example prompts for a connected service exclude those that the service can’t run at the moment', () => {
    const getPromptIds = (key: string, intents: string[]) =>
      integrationPrompts(key, 'staff', intents).map(({ id }) => id)
    expect(getPromptIds('google_drive', ['drive.folders'])).toEqual(['drive-search', 'drive-list'])
    // With an empty list of intents, only prompts without runtimeIntents remain. GitHub has one of
    // these for staff, Asana has none.
    expect(getPromptIds('github', [])).toEqual(['github-recent-commits'])
    expect(getPromptIds('asana', [])).toEqual([])
  })
})

describe('prompt library', () => {
  const findForUser = (facts: SessionData, connected: string[] = [], query = '') =>
    findAvailablePrompts(query, new Set(connected), facts)
  const getGroupNames = (...given: Parameters<typeof findForUser>) =>
    findForUser(...given).map(({ name }) => name)
  const getPromptIds = (...given: Parameters<typeof findForUser>) =>
    findForUser(...given).flatMap(({ entries }) => entries.map(({ id }) => id))

  test('the prompt library displays prompts that fit the user’s role and connected tools', () => {
    const staff: SessionData = { role: 'staff' }
    expect(getGroupNames(staff)).not.toContain('Calendar')
    const calendar = getGroupNames(staff, ['google_calendar'])
    expect(calendar).toContain('Calendar')
    expect(calendar).not.toContain('Jira')
    // The roundup needs jira, github and slack together, plus one of the two calendars, so these
    // four keys are enough. The Jira and Zoho prompt stays hidden because zoho isn't connected.
    const roundup = getPromptIds(staff, ['google_calendar', 'jira', 'github', 'slack'])
    expect(roundup).toContain('cross-morning-roundup-post')
    expect(roundup).not.toContain('cross-jira-zoho-recent')
    expect(roundup).not.toContain('admin-users')
    expect(getPromptIds({ role: 'super_admin' })).toContain('admin-users')

    // Connects each key named in a requiresAnyIntegration list, so that this requirement hides
    // nothing. The result is still below 271, partly because hidden groups are left out.
    const all = PROMPT_CATALOG.flatMap(({ requiresAnyIntegration = [] }) => requiresAnyIntegration)
    expect(getPromptIds({ role: 'admin' }, all)).toHaveLength(244)
  })

  test('the prompt library displays web prompts to clients only if web search is enabled for them', () => {
    const web = (facts: SessionData) =>
      getPromptIds(facts).filter((id) => /^(web|weather|travel)-/.test(id))
    // An empty session is treated as a client without access, so it gets the same result as the
    // two explicit refusals below.
    expect(web({})).toEqual([])
    expect(web({ role: 'client', clientToolAccess: null })).toEqual([])
    expect(web({ role: 'client', clientToolAccess: { web_search: false } })).toEqual([])
    expect(web({ role: 'client', clientToolAccess: { web_search: true } })).toHaveLength(4)
    // The toggle doesn't apply to staff, who also see the weather and travel prompts that clients
    // are excluded from. That is why they get 7 prompts instead of 4.
    expect(web({ role: 'staff' })).toHaveLength(7)
  })

  test('searching the prompt library finds prompts by their own text and by the name of their group', () => {
    // The spaces and capitals show that the search ignores both.
    const found = findForUser({ role: 'staff' }, ['slack'], '  SLACK ')
    expect(found.find(({ name }) => name === 'Slack')?.entries).toHaveLength(5)
    // This group exists in the catalog but is a hidden one, so even its exact name finds nothing.
    expect(getGroupNames({ role: 'admin' }, [], 'Market Intelligence')).toEqual([])
  })
})

describe('connected tools', () => {
  test('the list of connected integrations contains all working connections of the user and the company', () => {
    // Slack is null and Clio reports an error, so neither may appear in the result. "Connected"
    // and "active" both count as working, and the email provider becomes a lowercase key.
    const catalogue = {
      user: { email_provider: 'IMAP' },
      user_integrations: { jira: { connection_status: 'Connected' }, slack: null },
      company_integrations: {
        zoho: { connection_status: 'active' },
        clio: { connection_status: 'error' },
      },
    }
    expect([...connectedIntegrationKeys(catalogue)]).toEqual(['imap', 'jira', 'zoho'])
    expect(connectedIntegrationKeys({}).size).toBe(0)
  })

  test.each([
    ['integrations and mailboxes', { jira: 1, mail: 1 }, ['jira', 'outlook_email']],
    ['only mailboxes', { mail: 1 }, ['outlook_email']],
    ['neither of them', {}, null],
  ])(
    'connected tools are loaded if the service returns %s',
    async (_, answers: { jira?: number; mail?: number }, keys) => {
      // Simulates two kinds of failure: the settings request answers with status 200 but a body
      // that isn't JSON, and the request for mailboxes answers with status 500.
      vi.stubGlobal('fetch', async (path: string) => {
        if (path.startsWith('/settings'))
          return answers.jira
            ? Response.json({ user_integrations: { jira: { connection_status: 'active' } } })
            : new Response('<html>', { status: 200 })
        const mailbox = { provider: 'outlook', status: 'active' }
        // Only the first connection counts, as "outlook_email". The second has no email
        // capability, and the third has expired.
        const connections = [
          { ...mailbox, capabilities: ['email'] },
          { ...mailbox, provider: 'gmail', capabilities: ['calendar'] },
          { ...mailbox, provider: 'imap', status: 'expired', capabilities: ['email'] },
        ]
        return answers.mail ? Response.json({ connections }) : new Response('', { status: 500 })
      })
      const found = await loadConnectedToolKeys(new AbortController().signal)
      // Runs before the assertion, so a wrong result doesn't leave the stub in place for later
      // tests.
      vi.unstubAllGlobals()
      // `found` is null if both requests fail, and `&&` passes that null on instead of trying to
      // spread it.
      expect(found && [...found]).toEqual(keys)
    },
  )
})
