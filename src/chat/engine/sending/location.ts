import { isNativeShell } from '../../../lib/session.ts'
import type { DeviceLocation } from '../contract.ts'

const LIMIT_MS = 3000
/** A browser counts its own limit from the moment when the user has allowed it; some never do. */
const LONGEST_QUESTION_MS = 15_000

/** Where the device is, or null when it doesn't say. */
export function getDeviceLocation(): Promise<DeviceLocation | null> {
  const device: Geolocation | undefined = globalThis.navigator?.geolocation
  if (!device) return Promise.resolve(null)
  return new Promise((settle) => {
    setTimeout(() => settle(null), isNativeShell() ? LIMIT_MS : LONGEST_QUESTION_MS)
    try {
      device.getCurrentPosition(
        (position) => settle(toLocation(position)),
        () => settle(null),
        { enableHighAccuracy: true, maximumAge: 60_000, timeout: LIMIT_MS },
      )
    } catch {
      settle(null)
    }
  })
}

const toLocation = ({ coords, timestamp }: GeolocationPosition): DeviceLocation => ({
  lat: coords.latitude,
  lng: coords.longitude,
  accuracy_m: coords.accuracy,
  captured_at: new Date(timestamp || Date.now()).toISOString(),
})
