import { expect, test } from 'vitest'
import { readSettings, getSaveBody } from './accountSettings.ts'

const createBody = (stored: object) => getSaveBody(readSettings({ ...stored }))

test.each<[what: string, stored: object, body: object]>([
  [
    'an empty record gets its defaults',
    {},
    {
      persona: undefined,
      persona_name_mode: 'proper',
      display_name: 'Quorvin AI',
      industry: 'general',
      theme_preset: 'classic',
      theme_overrides: null,
      chrome_bars: 'solid',
      client_tool_access: {},
    },
  ],
  [
    'blanks are nothing',
    { display_name: '  ', regulatory_notes: ' ', custom_expertise: ' Slate ' },
    { display_name: 'Quorvin AI', regulatory_notes: null, custom_expertise: 'Slate' },
  ],
  [
    'the usual name follows the persona in force, and all others keep theirs',
    { persona: 'veyla', persona_name_preferences: '{"veyla":"nickname"}' },
    {
      persona_name_mode: 'nickname',
      persona_name_preferences: { veyla: 'nickname', quorvin: 'proper', custom: 'proper' },
    },
  ],
  [
    'without one, that of the first',
    {
      persona: null,
      persona_name_mode: 'proper',
      persona_name_preferences: { quorvin: 'nickname' },
    },
    { persona: null, persona_name_mode: 'nickname' },
  ],
  [
    'old texts that hold no object',
    { persona_name_preferences: 'nonsense', client_tool_access: '5' },
    { persona_name_preferences: {}, client_tool_access: {} },
  ],
  [
    'a persona with gaps',
    { custom_persona: { name: 'Hammer', nickname: null, interests: null } },
    { custom_persona: { name: 'Hammer', nickname: null, interests: [], humor: 2 } },
  ],
])('account settings to save: %s', (_what, stored, body) => {
  expect(createBody(stored)).toMatchObject(body)
})

test('saving account settings never sends fields that have requests of their own', () => {
  const body = createBody({ id: 1, logo_url: '/logo.png', email_slug: 'harbor' })
  expect(body).not.toHaveProperty('id')
  expect(body).not.toHaveProperty('logo_url')
  expect(body).not.toHaveProperty('email_slug')
})
