import { optional, object, text } from './read.ts'

/**
 * Reads the assistant's persona (its name, voice and picture) from the session, or null if the
 * service sends none.
 */
export const readPersonaProfile = optional(
  object({ key: text, name: text, voice_key: text, avatar_url: text }),
)

export type PersonaNameMode = 'nickname' | 'proper'

/**
 * Returns whether to show the nickname or the proper name of a persona. `defaultMode` applies if
 * the user hasn't chosen one.
 */
export const personaNameMode = (
  chosenModes: Record<string, unknown> | null | undefined,
  key: string,
  defaultMode: PersonaNameMode = 'proper',
): PersonaNameMode => ((chosenModes?.[key] ?? defaultMode) === 'nickname' ? 'nickname' : 'proper')
