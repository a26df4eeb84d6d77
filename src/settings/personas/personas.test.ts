import { describe, expect, test } from 'vitest'
import { CUSTOM_PERSONA_DEFAULTS, matchFlavorPreset, type CustomPersona } from './customPersona.ts'
import { NEUTRAL_FLAVOR, PERSONA_FLAVOR_PRESETS } from './flavorPresets.ts'
import { PERSONAS, normalizeProactivityLevel } from './personas.ts'
import { buildVoiceSampleRequest } from './voiceSample.ts'

const [builder] = PERSONA_FLAVOR_PRESETS
const organizer = PERSONA_FLAVOR_PRESETS.find(({ id }) => id === 'calm_organizer')

test.each<[what: string, persona: Partial<CustomPersona>, id: string | null]>([
  ['neutral for the default values', {}, 'neutral'],
  [
    'the selected preset, even after a change',
    { flavor_preset_id: 'builder', warmth: 1 },
    'builder',
  ],
  [
    'the one with the same values, if the selected preset no longer exists',
    { flavor_preset_id: 'gone', ...organizer?.flavor },
    'calm_organizer',
  ],
  [
    'none if the values are in another order than in a preset',
    {
      ...builder?.flavor,
      interaction_styles: builder?.flavor.interaction_styles.toReversed() ?? [],
    },
    null,
  ],
])('the flavor preset of a custom persona is %s', (_what, persona, id) => {
  expect(matchFlavorPreset({ ...CUSTOM_PERSONA_DEFAULTS, ...persona })).toBe(id)
})

test.each(PERSONA_FLAVOR_PRESETS)(
  'the flavor preset $name fills every field of the editor',
  ({ flavor }) => {
    expect(Object.keys(flavor).toSorted()).toEqual(Object.keys(NEUTRAL_FLAVOR).toSorted())
    // The editor uses commas as separators.
    for (const entry of Object.values(flavor).flat())
      if (Object.values(flavor).some((list) => Array.isArray(list) && list.includes(entry)))
        expect(entry).not.toContain(',')
  },
)

describe('voice samples of personas', () => {
  const settings = {
    custom_persona: { ...CUSTOM_PERSONA_DEFAULTS, name: '', nickname: ' ' },
    persona_name_preferences: { tarsen: 'proper' },
    persona_name_mode: 'nickname' as const,
  }

  test.each(PERSONAS)(
    'in its voice sample, $name introduces itself by the selected name or nickname',
    ({ id, name, nickname }) => {
      const text = buildVoiceSampleRequest(settings, id)?.text
      expect(text?.split(`I'm ${nickname ?? name}`)).toHaveLength(2)
    },
  )

  test('a custom persona without a name introduces itself as “your custom assistant”', () => {
    expect(buildVoiceSampleRequest(settings, 'custom')).toMatchObject({
      text: "Hi, I'm your custom assistant. I'm here as your everyday assistant, and I'll adapt to how you like to work.",
      voice: 'quorvin',
    })
    expect(buildVoiceSampleRequest(settings, 'nobody')).toBeNull()
  })
})

test.each([
  [undefined, 3],
  [0, 3],
  [7, 5],
  [-2, 1],
])('a persona’s stored proactivity of %s is shown as level %s', (stored, level) => {
  expect(normalizeProactivityLevel(stored)).toBe(level)
})
