import { isNativeShell } from '../../../lib/session.ts'
import type { DeviceLocation } from '../contract.ts'

const LIMIT_MS = 3000
/**
 * Limit for the browser's permission prompt, which the user may ignore. The browser's own timeout
 * only starts after permission was granted.
 */
const MAX_QUESTION_MS = 15_000

/**
 * The last location request is still pending, for example because the user has ignored the
 * permission prompt.
 */
let isOverdue = false

/** Returns the location for a message. An unanswered permission prompt delays only one message. */
export const locateMessage = (): Promise<DeviceLocation | null> =>
  isOverdue ? Promise.resolve(null) : getDeviceLocation()

/** Returns the device's location, or null if it isn't available. */
export function getDeviceLocation(): Promise<DeviceLocation | null> {
  const device: Geolocation | undefined = globalThis.navigator?.geolocation
  if (!device) return Promise.resolve(null)
  return new Promise((settle) => {
    const giveUp = () => {
      isOverdue = true
      settle(null)
    }
    const timer = setTimeout(giveUp, isNativeShell() ? LIMIT_MS : MAX_QUESTION_MS)
    const answer = (location: DeviceLocation | null) => {
      clearTimeout(timer)
      isOverdue = false
      settle(location)
    }
    try {
      device.getCurrentPosition(
        (position) => answer(toLocation(position)),
        () => answer(null),
        { enableHighAccuracy: true, maximumAge: 60_000, timeout: LIMIT_MS },
      )
    } catch {
      answer(null)
    }
  })
}

const toLocation = ({ coords, timestamp }: GeolocationPosition): DeviceLocation => ({
  lat: coords.latitude,
  lng: coords.longitude,
  accuracy_m: coords.accuracy,
  captured_at: new Date(timestamp || Date.now()).toISOString(),
})
