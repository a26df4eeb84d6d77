import { onSessionChange, getSession, type SessionData } from '../../lib/session.ts'
import { useStore } from './useStore.ts'

const SESSION = { getState: getSession, subscribe: onSessionChange }

/** Reads a value from the session: `useSession(personaName)`. */
export const useSession = <Facts>(read: (session: SessionData) => Facts): Facts =>
  useStore(SESSION, read)
