import {
  dictionary,
  toObjectOrEmpty,
  flag,
  list,
  number,
  withDefault,
  type Reader,
  object,
  text,
} from '../../lib/read.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import { titleCaseKey } from '../../lib/text.ts'
import { NEUTRAL_FLAVOR, PERSONA_FLAVOR_PRESETS, type PersonaFlavor } from './flavorPresets.ts'
import { DEFAULT_PERSONA, PERSONAS } from './personas.ts'

/** The persona that the account's owner has created. */
export interface CustomPersona extends PersonaFlavor {
  /** Whether the user has created this persona. Set by the service. */
  configured: boolean
  name: string
  nickname: string | null
  flavor_preset_id: string | null
  pronouns: string
  avatar: string
  voice_key: string
  primary_support_role: string
  custom_support_role: string | null
  secondary_support_roles: readonly string[]
}

/** Props that all sections of the editor for the custom persona have. */
export interface PersonaSectionProps {
  persona: CustomPersona
  change: (part: Partial<CustomPersona>) => void
}

export const CUSTOM_PERSONA_DEFAULTS: CustomPersona = {
  configured: false,
  name: 'My Assistant',
  nickname: null,
  flavor_preset_id: null,
  pronouns: 'he_him',
  avatar: 'boy-bot',
  voice_key: DEFAULT_PERSONA,
  primary_support_role: 'everyday_assistant',
  custom_support_role: null,
  secondary_support_roles: [],
  ...NEUTRAL_FLAVOR,
}

/**
 * Parses the stored custom persona. Missing fields get their defaults, and unknown fields are kept.
 */
export function readCustomPersona(stored: unknown): CustomPersona {
  const fields = toObjectOrEmpty(stored)
  const parsedFields = Object.entries(CUSTOM_PERSONA_DEFAULTS).map(([name, defaultValue]) => [
    name,
    withDefault(getReaderForTypeOfDefault(defaultValue), defaultValue)(fields[name]),
  ])
  return { ...fields, ...Object.fromEntries(parsedFields) }
}

function getReaderForTypeOfDefault(defaultValue: unknown): Reader<unknown> {
  if (Array.isArray(defaultValue)) return list(text)
  if (typeof defaultValue === 'boolean') return flag
  if (typeof defaultValue === 'number') return number
  // A default of null stands for a text that is missing.
  return text
}

export interface PersonaOptionLists {
  voices: Readonly<Record<string, { name: string; description: string }>>
  support_roles: readonly string[]
  interaction_styles: readonly string[]
}

export const PERSONA_OPTIONS = {
  voices: Object.fromEntries(
    PERSONAS.map(({ id, name, vibe }) => [id, { name: `${name} voice`, description: vibe }]),
  ),
  support_roles: [
    'everyday_assistant',
    'personal_organizer',
    'household_helper',
    'study_partner',
    'teacher_tutor',
    'coach_encourager',
    'friendly_sounding_board',
    'creative_collaborator',
    'project_partner',
    'technical_guide',
    'strategic_advisor',
    'constructive_challenger',
    'calm_problem_solver',
    'custom_role',
  ],
  interaction_styles: [
    'warm_familiar',
    'casual_relaxed',
    'calm_reassuring',
    'encouraging',
    'peer_like',
    'teacher_like',
    'professional',
    'direct_challenging',
  ],
} satisfies PersonaOptionLists

export const readPersonaOptions = object({
  voices: withDefault(
    dictionary(object({ name: text, description: text })),
    PERSONA_OPTIONS.voices,
  ),
  support_roles: withDefault(list(text), PERSONA_OPTIONS.support_roles),
  interaction_styles: withDefault(list(text), PERSONA_OPTIONS.interaction_styles),
})

const createSelectOptions = (...keys: string[]) =>
  keys.map((value) => ({ value, label: titleCaseKey(value) }))

export const THINKING_STYLES = createSelectOptions(
  'balanced',
  'practical',
  'analytical',
  'creative',
  'reflective',
  'decisive',
  'step_by_step',
)
export const CADENCES = createSelectOptions('concise', 'conversational', 'measured', 'detailed')
export const EXPLANATION_STYLES = createSelectOptions(
  'plain_language',
  'step_by_step',
  'examples_first',
  'big_picture_first',
)
export const METAPHOR_STYLES = createSelectOptions('rare', 'everyday', 'visual', 'playful')
export const REACTIONS = createSelectOptions(
  'brief',
  'warm',
  'calm',
  'direct',
  'encouraging',
  'thoughtful',
)

export const PRONOUNS = [
  { value: 'he_him', label: 'He / him' },
  { value: 'she_her', label: 'She / her' },
  { value: 'they_them', label: 'They / them' },
]

export const AVATARS = [
  { value: 'boy-bot', label: 'Boy bot' },
  { value: 'girl-bot', label: 'Girl bot' },
  { value: 'neutral-bot', label: 'Neutral bot' },
]

/** Returns the URL path of a predefined avatar. */
export const getPersonaAvatarPath = (key: string): string =>
  `/images/avatars/${key}.${key === 'neutral-bot' ? 'png' : 'jpg'}`

/**
 * Returns the id of the selected personality preset. If none is selected, or if it no longer
 * exists, returns the id of a preset with the same values, or null.
 */
export function matchFlavorPreset(persona: CustomPersona): string | null {
  const selectedPreset = PERSONA_FLAVOR_PRESETS.find(({ id }) => id === persona.flavor_preset_id)
  const presetWithSameValues = PERSONA_FLAVOR_PRESETS.find(({ flavor }) =>
    hasFlavor(persona, flavor),
  )
  return (selectedPreset ?? presetWithSameValues)?.id ?? null
}

const hasFlavor = (persona: CustomPersona, flavor: PersonaFlavor): boolean =>
  Object.entries(flavor).every(([field, value]) =>
    sameJsonContent(persona[field as keyof PersonaFlavor] ?? null, value),
  )
