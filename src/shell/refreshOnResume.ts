import { replaceThemeCss } from '../kit/styles/replaceThemeCss.ts'
import { emitAppEvent } from '../lib/events.ts'
import type { SessionData } from '../lib/session.ts'
import { device } from './device/native.ts'
import { confirmAndReloadApp } from './page.ts'
import { nativeFetch, REQUEST_TIMEOUT_MS } from './requests/nativeFetch.ts'
import { hideConnectionNotice, showConnectionNotice } from './screens/connectionNotice.ts'
import { applySessionData, requestSessionData } from './session/bootstrap.ts'
import { getAccessToken } from './session/identity.ts'
import { serviceOrigin } from './settings.ts'
import { shell } from './state.ts'

let pendingRefresh: Promise<void> | null = null

/**
 * Refreshes the session's data. Restarts the app if the service has ended the session or if the
 * last start has failed.
 */
export async function refreshOnResume(): Promise<void> {
  if (pendingRefresh) return pendingRefresh
  if (shell.signInCallback || shell.isLeaving) return
  if (!navigator.onLine) return showConnectionNotice(true)
  // Do nothing while the app is starting: it checks the session itself, and a reload would
  // interrupt it.
  if (!shell.isAppLoaded && !shell.hasBootEnded) return hideConnectionNotice()
  pendingRefresh = refreshSession()
    .catch(() => showConnectionNotice(!navigator.onLine))
    .finally(() => {
      pendingRefresh = null
    })
  return pendingRefresh
}

async function refreshSession(): Promise<void> {
  const token = await getAccessToken()
  const response = token ? await requestSessionData() : await probeService()
  // Ignore the response if the user has signed in, logged out or followed a link in the meantime.
  if (shell.signInCallback || shell.isLeaving || (await getAccessToken()) !== token) return
  if (token && [401, 403].includes(response.status)) {
    await device.secrets.remove('access_token')
    return confirmAndReloadApp()
  }
  if (!response.ok && response.type !== 'opaque') return showConnectionNotice(false)
  hideConnectionNotice()
  if (!token) return
  if (!shell.isAppLoaded) return location.reload()
  const sessionData = (await response.json()) as SessionData
  applySessionData(sessionData)
  if (sessionData.themeCss) replaceThemeCss(sessionData.themeCss)
  emitAppEvent('quorvin:mobile-resumed', sessionData)
}

function probeService(): Promise<Response> {
  const signal = AbortSignal.timeout(REQUEST_TIMEOUT_MS)
  const sendConnectivityProbe = (mode: RequestMode) =>
    nativeFetch(`${serviceOrigin}/login`, { mode, credentials: 'omit', signal })
  // If CORS prevents reading the response, a request in `no-cors` mode still shows whether the
  // service can be reached.
  return sendConnectivityProbe('cors').catch(() => sendConnectivityProbe('no-cors'))
}
