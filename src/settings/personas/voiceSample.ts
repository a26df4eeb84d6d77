import { personaNameMode } from '../../lib/persona.ts'
import type { AccountSettings } from '../account/accountSettings.ts'
import { findPersona } from './personas.ts'

type Naming = Pick<
  AccountSettings,
  'custom_persona' | 'persona_name_preferences' | 'persona_name_mode'
>

/**
 * Returns the name that a persona uses, depending on the account's choice. Empty if it has no name.
 */
export function nameInUse(settings: Naming, id: string): string {
  const named = id === 'custom' ? settings.custom_persona : findPersona(id)
  const { persona_name_preferences: chosen, persona_name_mode: usual } = settings
  const usesNickname = personaNameMode(chosen, id, usual) === 'nickname'
  return (usesNickname && named?.nickname?.trim()) || named?.name.trim() || ''
}

/**
 * Returns the text and the voice of a persona's introduction, or null if the persona is unknown.
 */
export function voiceSample(settings: Naming, id: string) {
  const name = nameInUse(settings, id)
  if (id === 'custom') {
    const { primary_support_role: role, voice_key: voice } = settings.custom_persona
    const work = role.toLowerCase().replaceAll('_', ' ')
    const text = `Hi, I'm ${name || 'your custom assistant'}. I'm here as your ${work}, and I'll adapt to how you like to work.`
    return { text, voice, persona: id, stream: false }
  }
  const persona = findPersona(id)
  if (!persona) return null
  const text = persona.intro.replace(`I'm ${persona.name}`, () => `I'm ${name || persona.name}`)
  return { text, voice: id, persona: id, stream: false }
}
