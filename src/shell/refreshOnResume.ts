import { replaceThemeCss } from '../kit/styles/replaceThemeCss.ts'
import { emitAppEvent } from '../lib/events.ts'
import type { SessionData } from '../lib/session.ts'
import { device } from './device/native.ts'
import { confirmAndReloadApp } from './page.ts'
import { isServiceReachable } from './requests/isServiceReachable.ts'
import { hideConnectionNotice, showConnectionNotice } from './screens/connectionNotice.ts'
import { applySessionData, requestSessionData } from './session/bootstrap.ts'
import { getAccessToken } from './session/identity.ts'
import { shell } from './state.ts'

let pendingRefresh: Promise<void> | null = null

/**
 * Refreshes the session's data. Restarts the app if the service has ended the session or if the
 * last start has failed.
 */
export async function refreshOnResume(): Promise<void> {
  if (pendingRefresh) return pendingRefresh
  if (shell.signInCallback || shell.isLeaving) return
  if (!navigator.onLine) return showConnectionNotice('offline')
  const isStarting = !shell.isAppLoaded && !shell.hasBootEnded
  // The start checks the session itself, and a reload would interrupt it.
  if (isStarting) return hideConnectionNotice()
  pendingRefresh = refreshSession()
    .catch(() => showConnectionNotice())
    .finally(() => {
      pendingRefresh = null
    })
  return pendingRefresh
}

async function refreshSession(): Promise<void> {
  const token = await getAccessToken()
  if (!token) return checkConnectionWhileSignedOut()
  const response = await requestSessionData()
  if (await hasSignInStatusChanged(token)) return
  if ([401, 403].includes(response.status)) {
    await device.secrets.remove('access_token')
    return confirmAndReloadApp()
  }
  if (!response.ok) return showConnectionNotice('unreachable')
  hideConnectionNotice()
  // The last start has failed, so try again.
  if (!shell.isAppLoaded) return location.reload()
  const sessionData = (await response.json()) as SessionData
  applySessionData(sessionData)
  if (sessionData.themeCss) replaceThemeCss(sessionData.themeCss)
  emitAppEvent('quorvin:mobile-resumed', sessionData)
}

/** There is no session to refresh, so this only updates the notice about connection problems. */
async function checkConnectionWhileSignedOut(): Promise<void> {
  const isReachable = await isServiceReachable()
  if (await hasSignInStatusChanged(null)) return
  if (isReachable) hideConnectionNotice()
  else showConnectionNotice('unreachable')
}

/**
 * Returns whether the user has signed in, logged out or followed a link during a request. Its
 * response is then outdated.
 */
const hasSignInStatusChanged = async (previousToken: string | null) =>
  shell.signInCallback !== null || shell.isLeaving || (await getAccessToken()) !== previousToken
