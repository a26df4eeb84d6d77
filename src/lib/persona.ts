import { maybe, record, text } from './read.ts'

/** Who answers, as far as the service says so. */
export const readPersonaProfile = maybe(
  record({ key: text, name: text, voice_key: text, avatar_url: text }),
)

export type PersonaNameMode = 'nickname' | 'proper'

/** How a persona is called: by what was chosen for it, else as `usual`. */
export const personaNameMode = (
  chosen: Record<string, unknown> | null | undefined,
  key: string,
  usual: PersonaNameMode = 'proper',
): PersonaNameMode => ((chosen?.[key] ?? usual) === 'nickname' ? 'nickname' : 'proper')
