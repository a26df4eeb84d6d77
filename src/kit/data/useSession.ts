import { useSyncExternalStore } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { followSession, session, type Bootstrap } from '../../lib/session.ts'

/**
 * Facts of the session: `useSession(personaName)`. The component draws again only when what `read`
 * gives has changed, compared field by field.
 */
export function useSession<Facts>(read: (session: Bootstrap) => Facts): Facts {
  const select = useShallow(read)
  return useSyncExternalStore(followSession, () => select(session()))
}
