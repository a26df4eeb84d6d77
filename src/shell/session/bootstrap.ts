import { changeSession, getSession, type SessionData } from '../../lib/session.ts'
import { mobileFetch } from '../requests/mobileFetch.ts'
import { REQUEST_TIMEOUT_MS } from '../requests/nativeFetch.ts'

export const requestSessionData = () =>
  mobileFetch('/api/mobile/bootstrap', { waitMs: REQUEST_TIMEOUT_MS })

/** Makes the session's data available to the web app. Later values replace earlier ones. */
export function applySessionData(sessionData: SessionData): void {
  changeSession(sessionData)
  const meta = document.querySelector<HTMLMetaElement>('meta[name="csrf-token"]')
  // Read the token from the merged session, because `sessionData` may not contain one.
  if (meta) meta.content = getSession().csrfToken ?? ''
}
