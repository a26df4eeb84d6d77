import { isNativeShell } from '../../../lib/session.ts'
import type { DeviceLocation } from '../contract.ts'

const LIMIT_MS = 3000
/** A browser counts its own limit from the moment when the user has allowed it; some never do. */
const MAX_QUESTION_MS = 15_000

/** The device still owes an answer, as when the user leaves the browser's question standing. */
let isOverdue = false

/** The place that goes with a message. A question left standing holds up one message, not each. */
export const locateMessage = (): Promise<DeviceLocation | null> =>
  isOverdue ? Promise.resolve(null) : getDeviceLocation()

/** Where the device is, or null when it doesn't say. */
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
