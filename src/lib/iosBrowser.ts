import { isNativeApp } from './session.ts'

type Device = Pick<Navigator, 'userAgent' | 'platform' | 'maxTouchPoints'>

/**
 * Whether the app runs in a browser on an iPhone or iPad. iPads identify as Macs, but Macs have no
 * touch screen.
 */
export const isIosBrowser = ({ userAgent, platform, maxTouchPoints }: Device): boolean =>
  !isNativeApp() &&
  (/iPad|iPhone|iPod/.test(userAgent) || (platform === 'MacIntel' && maxTouchPoints > 1))

/**
 * Whether this is Safari on an iPhone or iPad, the only browser there that can add the app to the
 * home screen.
 */
export const isIosSafari = (device: Device): boolean =>
  isIosBrowser(device) &&
  /safari/i.test(device.userAgent) &&
  !/chrome|chromium|crios|fxios|edgios/i.test(device.userAgent)

/**
 * Whether Safari on this iPhone or iPad is older than version 16.4. It then lacks features that
 * parts of the app depend on.
 */
export function isOutdatedIosBrowser(device: Device): boolean {
  const version = /Version\/(\d+)\.(\d+)/.exec(device.userAgent)
  if (!version || !isIosBrowser(device)) return false
  const [major = 0, minor = 0] = version.slice(1).map(Number)
  return major < 16 || (major === 16 && minor < 4)
}
