import { changeSession, session, type Bootstrap } from '../../lib/session.ts'
import { mobileFetch } from '../requests/mobileFetch.ts'
import { WAIT_MS } from '../requests/nativeFetch.ts'

export const requestBootstrap = () => mobileFetch('/api/mobile/bootstrap', { waitMs: WAIT_MS })

/** Lays the session's facts where the web app reads them; later ones replace those of the same name. */
export function publishFacts(facts: Bootstrap): void {
  changeSession(facts)
  const meta = document.querySelector<HTMLMetaElement>('meta[name="csrf-token"]')
  if (meta) meta.content = session().csrfToken ?? ''
}
