/*
 * Checks what is sent when account settings are saved, by passing stored records through the
 * reader and then the body builder without any network request. The table covers defaults, blank
 * text, name modes and malformed old records; a separate test covers fields that must be left out.
 */
import { expect, test } from 'vitest'
import { getSettingsRequestBody } from './accountRequests.ts'
import { readAccountSettings } from './accountSettings.ts'

const createBody = (stored: object) => getSettingsRequestBody(readAccountSettings({ ...stored }))

// In the 'veyla' case the stored default is missing and reads as 'proper'. The selected persona's
// nickname becomes the new default, so the others are pinned to 'proper', while the explicit entry
// for 'veyla' wins because it is spread last.
test.each<[what: string, stored: object, body: object]>([
  [
    'missing settings get their defaults',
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
    'empty text is saved as null',
    { display_name: '  ', regulatory_notes: ' ', custom_expertise: ' Slate ' },
    { display_name: 'Quorvin AI', regulatory_notes: null, custom_expertise: 'Slate' },
  ],
  [
    'the default name mode becomes that of the selected persona, and other personas keep theirs',
    { persona: 'veyla', persona_name_preferences: '{"veyla":"nickname"}' },
    {
      persona_name_mode: 'nickname',
      persona_name_preferences: { veyla: 'nickname', quorvin: 'proper', custom: 'proper' },
    },
  ],
  [
    'without a selected persona, the default name mode becomes that of Quorvin',
    {
      persona: null,
      persona_name_mode: 'proper',
      persona_name_preferences: { quorvin: 'nickname' },
    },
    { persona: null, persona_name_mode: 'nickname' },
  ],
  [
    'invalid JSON in old records is replaced with empty values',
    { persona_name_preferences: 'nonsense', client_tool_access: '5' },
    { persona_name_preferences: {}, client_tool_access: {} },
  ],
  [
    'missing fields of a custom persona get their defaults',
    { custom_persona: { name: 'Hammer', nickname: null, interests: null } },
    { custom_persona: { name: 'Hammer', nickname: null, interests: [], humor: 2 } },
  ],
])('saving account settings: %s', (_what, stored, body) => {
  // `toMatchObject` ignores additional fields in the body, so each case lists only what it is
  // about.
  expect(createBody(stored)).toMatchObject(body)
})

test('saving account settings never sends fields that have their own requests', () => {
  const body = createBody({ id: 1, logo_url: '/logo.png', email_slug: 'harbor' })
  // Partial matching can't prove that a field is absent, so each one is checked by name.
  expect(body).not.toHaveProperty('id')
  expect(body).not.toHaveProperty('logo_url')
  expect(body).not.toHaveProperty('email_slug')
})
