import { getResponseErrorText } from '../../lib/errorResponses.ts'
import { device } from '../device/native.ts'
import { mobileFetch } from '../requests/mobileFetch.ts'
import { showSigningOutScreen } from '../screens/signIn.ts'
import { getDeviceId } from './identity.ts'
import { clearBrowserStorage } from './clearBrowserStorage.ts'

const LOGOUT_WAIT_MS = 5000
const DELETION_FAILED = 'Quorvin could not start account deletion.'

/** Signs the user out on this device, even if the service can't be reached. */
export async function logout(): Promise<void> {
  showSigningOutScreen()
  await unregisterDeviceAndLogOut().catch(() => {})
  // Continue if this fails, because the page is covered by the sign-out screen and has to reload
  // anyway.
  await device.secrets.remove('access_token').catch(console.error)
  clearBrowserStorage()
  // Don't reload the current URL, because it may reveal what this user had open, such as a
  // conversation.
  location.replace('./')
}

async function unregisterDeviceAndLogOut(): Promise<void> {
  const json = { device_id: await getDeviceId() }
  const waitMs = LOGOUT_WAIT_MS
  await mobileFetch('/api/mobile/devices', { method: 'DELETE', json, waitMs }).catch(() => {})
  await mobileFetch('/api/mobile/logout', { method: 'POST', waitMs })
}

type ResponseBody = Record<string, unknown>

/**
 * Requests the deletion of the account with all its users if `scope` is "account", or only of this
 * user if it is "user".
 */
export async function deleteAccount(
  password: string,
  reason = '',
  scope = 'user',
): Promise<ResponseBody> {
  const response = await mobileFetch('/api/mobile/account', {
    method: 'DELETE',
    json: { password, confirmation: 'DELETE', reason, scope },
  }).catch(() => null)
  const responseBody = ((await response?.json().catch(() => null)) ?? {}) as ResponseBody
  if (!response?.ok)
    throw new Error(getResponseErrorText(responseBody, ['error', 'message']) ?? DELETION_FAILED)
  // If the response doesn't say whether the user has lost access, assume so if the whole account is
  // deleted.
  const hasLostAccess = responseBody['access_disabled'] ?? scope === 'account'
  if (hasLostAccess) await device.secrets.remove('access_token')
  return responseBody
}
