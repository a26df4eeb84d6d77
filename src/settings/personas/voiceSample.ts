import { personaNameMode } from '../../lib/persona.ts'
import type { AccountSettings } from '../account/accountSettings.ts'
import { findPersona } from './personas.ts'

type Naming = Pick<
  AccountSettings,
  'custom_persona' | 'persona_name_preferences' | 'persona_name_mode'
>

/** How a persona calls itself, by what is chosen for it; empty for one that has no name. */
export function nameInUse(settings: Naming, id: string): string {
  const named = id === 'custom' ? settings.custom_persona : findPersona(id)
  const { persona_name_preferences: chosen, persona_name_mode: usual } = settings
  const usesNickname = personaNameMode(chosen, id, usual) === 'nickname'
  return (usesNickname && named?.nickname?.trim()) || named?.name.trim() || ''
}

/** How a persona introduces itself, and in which voice; nothing for one that isn't known. */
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
