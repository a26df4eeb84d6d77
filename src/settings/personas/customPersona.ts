import {
  toObjectOrEmpty,
  flag,
  list,
  number,
  withDefault,
  type Reader,
  text,
} from '../../lib/read.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import { NEUTRAL_FLAVOR, PERSONA_FLAVOR_PRESETS, type PersonaFlavor } from './flavorPresets.ts'
import { DEFAULT_PERSONA } from './personas.ts'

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
