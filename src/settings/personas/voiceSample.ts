import { personaNameMode } from '../../lib/persona.ts'
import type { AccountSettings } from '../account/accountSettings.ts'
import { findPersona } from './personas.ts'

type NameSettings = Pick<
  AccountSettings,
  'custom_persona' | 'persona_name_preferences' | 'persona_name_mode'
>

/**
 * Returns the name or the nickname of a persona, depending on the account's settings. Empty if a
 * custom persona has no name.
 */
export function getPersonaNameOrNickname(settings: NameSettings, id: string): string {
  const persona = id === 'custom' ? settings.custom_persona : findPersona(id)
  const { persona_name_preferences: namePreferences, persona_name_mode: defaultMode } = settings
  const usesNickname = personaNameMode(namePreferences, id, defaultMode) === 'nickname'
  return (usesNickname && persona?.nickname?.trim()) || persona?.name.trim() || ''
}

/**
 * Returns the request for a persona's voice sample, in which it introduces itself. Null if the
 * persona is unknown.
 */
export function buildVoiceSampleRequest(settings: NameSettings, id: string) {
  const name = getPersonaNameOrNickname(settings, id)
  if (id === 'custom') {
    const { primary_support_role: role, voice_key: voice } = settings.custom_persona
    const roleLabel = role.toLowerCase().replaceAll('_', ' ')
    const text = `Hi, I'm ${name || 'your custom assistant'}. I'm here as your ${roleLabel}, and I'll adapt to how you like to work.`
    return { text, voice, persona: id, stream: false }
  }
  const persona = findPersona(id)
  if (!persona) return null
  const text = persona.intro.replace(`I'm ${persona.name}`, () => `I'm ${name || persona.name}`)
  return { text, voice: id, persona: id, stream: false }
}
