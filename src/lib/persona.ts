import { maybe, record, text } from './read.ts'

/** The persona that the assistant uses, if the service sends one. */
export const readPersonaProfile = maybe(
  record({ key: text, name: text, voice_key: text, avatar_url: text }),
)

export type PersonaNameMode = 'nickname' | 'proper'

/**
 * Returns whether to show the nickname or the proper name of a persona. `defaultMode` applies if the user
 * hasn't chosen one.
 */
export const personaNameMode = (
  chosen: Record<string, unknown> | null | undefined,
  key: string,
  defaultMode: PersonaNameMode = 'proper',
): PersonaNameMode => ((chosen?.[key] ?? defaultMode) === 'nickname' ? 'nickname' : 'proper')
