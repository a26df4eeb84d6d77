import { replaceTheme } from '../kit/styles/replaceTheme.ts'
import { announce } from '../lib/events.ts'
import type { Bootstrap } from '../lib/session.ts'
import { device } from './device/native.ts'
import { startAnew } from './page.ts'
import { nativeFetch, WAIT_MS } from './requests/nativeFetch.ts'
import { hideConnectionNotice, showConnectionNotice } from './screens/connectionNotice.ts'
import { publishFacts, requestBootstrap } from './session/bootstrap.ts'
import { getAccessToken } from './session/identity.ts'
import { serviceOrigin } from './settings.ts'
import { shell } from './state.ts'

let running: Promise<void> | null = null

/**
 * Refreshes the session's data. Restarts the app if the service has ended the session or if the
 * last start has failed.
 */
export async function refreshOnResume(): Promise<void> {
  if (running) return running
  if (shell.signInCallback || shell.isLeaving) return
  if (!navigator.onLine) return showConnectionNotice(true)
  // While the app is starting, it finds all this out itself, and a reload would interrupt it.
  if (!shell.isAppLoaded && !shell.hasBootEnded) return hideConnectionNotice()
  running = refresh()
    .catch(() => showConnectionNotice(!navigator.onLine))
    .finally(() => {
      running = null
    })
  return running
}

async function refresh(): Promise<void> {
  const token = await getAccessToken()
  const response = token ? await requestBootstrap() : await probeService()
  // Ignore the response if the user has signed in, logged out or followed a link in the meantime.
  if (shell.signInCallback || shell.isLeaving || (await getAccessToken()) !== token) return
  if (token && [401, 403].includes(response.status)) {
    await device.secrets.remove('access_token')
    return startAnew()
  }
  if (!response.ok && response.type !== 'opaque') return showConnectionNotice(false)
  hideConnectionNotice()
  if (!token) return
  if (!shell.isAppLoaded) return location.reload()
  const facts = (await response.json()) as Bootstrap
  publishFacts(facts)
  if (facts.themeCss) replaceTheme(facts.themeCss)
  announce('quorvin:mobile-resumed', facts)
}

function probeService(): Promise<Response> {
  const signal = AbortSignal.timeout(WAIT_MS)
  const look = (mode: RequestMode) =>
    nativeFetch(`${serviceOrigin}/login`, { mode, credentials: 'omit', signal })
  // If other origins can't read that page, a request without CORS still shows that the service
  // responds.
  return look('cors').catch(() => look('no-cors'))
}
