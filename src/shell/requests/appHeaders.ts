import { device } from '../device/native.ts'
import { getAccessToken } from '../session/identity.ts'
import { appVersion } from '../settings.ts'

/** Tells the service who asks, over whatever the caller said. */
export async function addAppHeaders(headers: Headers): Promise<Headers> {
  const token = await getAccessToken()
  if (token) headers.set('Authorization', `Bearer ${token}`)
  headers.set('X-Quorvin-Mobile-Platform', device.platform)
  headers.set('X-Quorvin-Mobile-App-Version', appVersion)
  return headers
}
