import { createUuid } from '../../lib/ids.ts'
import { device } from '../device/native.ts'
import { randomToken } from './proofKey.ts'

export const getAccessToken = (): Promise<string | null> => device.secrets.read('access_token')

/**
 * Returns an id that identifies the device to the service. It stays the same after another sign-in.
 */
export async function getDeviceId(): Promise<string> {
  const storedId = await device.secrets.read('device_id')
  if (storedId && storedId.length >= 16) return storedId
  const newId = `${createUuid()}-${randomToken(16)}`
  await device.secrets.write('device_id', newId)
  return newId
}
