import { device } from '../device/native.ts'
import { mobileFetch } from '../requests/mobileFetch.ts'
import { showSigningOutScreen } from '../screens/signIn.ts'
import { getDeviceId } from './identity.ts'
import { clearBrowserStorage } from './clearBrowserStorage.ts'

const LOGOUT_WAIT_MS = 5000

/** Signs the user out on this device, even if the service can't be reached. */
export async function logout(): Promise<void> {
  showSigningOutScreen()
  await endSessionInService().catch(() => {})
  // Continue if this fails, because the page is covered by the sign-out screen and has to reload
  // anyway.
  await device.secrets.remove('access_token').catch(console.error)
  clearBrowserStorage()
  // Don't reload the current URL, because it may reveal what this user had open, such as a
  // conversation.
  location.replace('./')
}

async function endSessionInService(): Promise<void> {
  const json = { device_id: await getDeviceId() }
  const waitMs = LOGOUT_WAIT_MS
  await mobileFetch('/api/mobile/devices', { method: 'DELETE', json, waitMs }).catch(() => {})
  await mobileFetch('/api/mobile/logout', { method: 'POST', waitMs })
}
