import { maybe, record, text } from './read.ts'

/** The persona that the assistant uses, if the service sends one. */
export const readPersonaProfile = maybe(
  record({ key: text, name: text, voice_key: text, avatar_url: text }),
)

export type PersonaNameMode = 'nickname' | 'proper'

/**
 * Returns whether to show the nickname or the proper name of a persona. `usual` applies if the user
 * hasn't chosen one.
 */
export const personaNameMode = (
  chosen: Record<string, unknown> | null | undefined,
  key: string,
  usual: PersonaNameMode = 'proper',
): PersonaNameMode => ((chosen?.[key] ?? usual) === 'nickname' ? 'nickname' : 'proper')
