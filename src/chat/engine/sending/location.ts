import { isNativeApp } from '../../../lib/session.ts'
import type { DeviceLocation } from '../contract.ts'

const TIMEOUT_MS = 3000
/**
 * How long to wait for the user's response to the browser's permission prompt, in ms. The timeout
 * of the browser's location request only starts after permission was granted.
 */
const PROMPT_TIMEOUT_MS = 15_000

/**
 * Whether the last location request is still pending, for example because the user has ignored the
 * permission prompt.
 */
let isRequestPending = false

/**
 * Returns the location for a message. If the user ignores the permission prompt, only the first
 * message waits for it. Later ones are sent without a location.
 */
export const getDeviceLocationForMessage = (): Promise<DeviceLocation | null> =>
  isRequestPending ? Promise.resolve(null) : getDeviceLocation()

/** Returns the device's location, or null if it isn't available. */
export function getDeviceLocation(): Promise<DeviceLocation | null> {
  const device: Geolocation | undefined = globalThis.navigator?.geolocation
  if (!device) return Promise.resolve(null)
  return new Promise((resolve) => {
    const stopWaitingForLocation = () => {
      isRequestPending = true
      resolve(null)
    }
    const timer = setTimeout(stopWaitingForLocation, isNativeApp() ? TIMEOUT_MS : PROMPT_TIMEOUT_MS)
    const finishLocationRequest = (location: DeviceLocation | null) => {
      clearTimeout(timer)
      isRequestPending = false
      resolve(location)
    }
    try {
      device.getCurrentPosition(
        (position) => finishLocationRequest(toLocation(position)),
        () => finishLocationRequest(null),
        { enableHighAccuracy: true, maximumAge: 60_000, timeout: TIMEOUT_MS },
      )
    } catch {
      finishLocationRequest(null)
    }
  })
}

const toLocation = ({ coords, timestamp }: GeolocationPosition): DeviceLocation => ({
  lat: coords.latitude,
  lng: coords.longitude,
  accuracy_m: coords.accuracy,
  captured_at: new Date(timestamp || Date.now()).toISOString(),
})
