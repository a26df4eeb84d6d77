import { device } from '../device/native.ts'
import { getAccessToken } from '../session/identity.ts'
import { appVersion } from '../settings.ts'

/**
 * Adds the session's token and details about the phone app to the headers of a request. Replaces
 * existing headers with the same names.
 */
export async function addAuthAndAppHeaders(headers: Headers): Promise<Headers> {
  const token = await getAccessToken()
  if (token) headers.set('Authorization', `Bearer ${token}`)
  headers.set('X-Quorvin-Mobile-Platform', device.platform)
  headers.set('X-Quorvin-Mobile-App-Version', appVersion)
  return headers
}
