import { useEffect, useState } from 'react'
import { listen } from '../../../lib/events.ts'
import { session } from '../../../lib/session.ts'

/** The assistant's face, while the account wants one beside its answers. */
export function useChatAvatar(): string | null {
  const [isOn, setOn] = useState(() => session().chatAvatarEnabled === true)
  useEffect(
    () => listen('quorvin:chat-avatar-changed', ({ enabled }) => setOn(enabled === true)),
    [],
  )
  const address: unknown = session().personaProfile?.avatar_url
  return isOn && typeof address === 'string' ? address.trim() || null : null
}
