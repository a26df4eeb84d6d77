import { onSessionChange, getSession, type Bootstrap } from '../../lib/session.ts'
import { useStore } from './useStore.ts'

const SESSION = { getState: getSession, subscribe: onSessionChange }

/** Reads a value from the session: `useSession(personaName)`. */
export const useSession = <Facts>(read: (session: Bootstrap) => Facts): Facts =>
  useStore(SESSION, read)
