import { isNativeShell } from './session.ts'

type Device = Pick<Navigator, 'userAgent' | 'platform' | 'maxTouchPoints'>

/** A tablet calls itself a Mac, but no Mac is touched. */
export const isIosBrowser = ({ userAgent, platform, maxTouchPoints }: Device): boolean =>
  !isNativeShell() &&
  (/iPad|iPhone|iPod/.test(userAgent) || (platform === 'MacIntel' && maxTouchPoints > 1))

/** Only this one can put the app on the home screen. */
export const isIosSafari = (device: Device): boolean =>
  isIosBrowser(device) &&
  /safari/i.test(device.userAgent) &&
  !/chrome|chromium|crios|fxios|edgios/i.test(device.userAgent)

/** Before 16.4 it lacks what parts of the app are built on. */
export function isOutdatedIosBrowser(device: Device): boolean {
  const version = /Version\/(\d+)\.(\d+)/.exec(device.userAgent)
  if (!version || !isIosBrowser(device)) return false
  const [major = 0, minor = 0] = version.slice(1).map(Number)
  return major < 16 || (major === 16 && minor < 4)
}
