import { dictionary, list, object, text, withDefault } from '../../lib/read.ts'
import { titleCaseKey } from '../../lib/text.ts'
import { PERSONAS } from './personas.ts'

// What the owner can choose from for the custom persona.

export interface PersonaOptionLists {
  voices: Readonly<Record<string, { name: string; description: string }>>
  support_roles: readonly string[]
  interaction_styles: readonly string[]
}

/** Defaults for lists that the service doesn't return. */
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
