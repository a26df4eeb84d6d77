import { changeSession, getSession, type Bootstrap } from '../../lib/session.ts'
import { mobileFetch } from '../requests/mobileFetch.ts'
import { WAIT_MS } from '../requests/nativeFetch.ts'

export const requestSessionData = () => mobileFetch('/api/mobile/bootstrap', { waitMs: WAIT_MS })

/** Makes the session's data available to the web app. Later values replace earlier ones. */
export function applySessionData(sessionData: Bootstrap): void {
  changeSession(sessionData)
  const meta = document.querySelector<HTMLMetaElement>('meta[name="csrf-token"]')
  if (meta) meta.content = getSession().csrfToken ?? ''
}
