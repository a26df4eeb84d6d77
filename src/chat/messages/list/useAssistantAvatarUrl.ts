import { useSession } from '../../../kit/data/index.ts'

/** The assistant's avatar, if the account displays one next to answers. */
export const useAssistantAvatarUrl = (): string | null =>
  useSession(({ chatAvatarEnabled, personaProfile }) => {
    const address: unknown = personaProfile?.avatar_url
    return chatAvatarEnabled === true && typeof address === 'string' ? address.trim() || null : null
  })
