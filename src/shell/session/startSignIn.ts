import { device } from '../device/native.ts'
import { showConnectionNotice } from '../screens/connectionNotice.ts'
import { handleAuthCallback } from './authCallback.ts'
import { buildAuthorizationRequest } from './authorizeUrl.ts'

/**
 * Opens the service's sign-in page outside the web view. The page returns to the app with a
 * callback URL.
 */
export async function startSignIn(): Promise<void> {
  if (!navigator.onLine) return showConnectionNotice('offline')
  const { url, state, verifier } = await buildAuthorizationRequest()
  await device.secrets.write('auth_verifier', verifier)
  await device.secrets.write('auth_state', state)
  if (device.platform === 'ios') await handleAuthCallback(await device.signIn(url))
  else await device.browser.open(url, { fullScreen: true })
}
