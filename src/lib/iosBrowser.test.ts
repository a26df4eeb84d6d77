import { afterEach, expect, test, vi } from 'vitest'
import { isIosBrowser, isIosSafari, isOutdatedIosBrowser } from './iosBrowser.ts'

afterEach(() => vi.unstubAllGlobals())

const createIphone = (version: string) => ({
  userAgent: `Mozilla/5.0 (iPhone; CPU iPhone OS 16_3 like Mac OS X) ${version} Safari/604.1`,
  platform: 'iPhone',
  maxTouchPoints: 5,
})
const mac = { userAgent: 'Macintosh Version/15.2 Safari', platform: 'MacIntel', maxTouchPoints: 0 }

test.each([
  ['an old phone', createIphone('Version/16.3'), true, true],
  ['a phone that is just new enough', createIphone('Version/16.4'), true, false],
  ['a new phone', createIphone('Version/17.0'), true, false],
  ['a phone that doesn’t report its version', createIphone(''), true, false],
  ['an old tablet', { ...mac, maxTouchPoints: 5 }, true, true],
  ['an old computer', mac, false, false],
])('detecting iOS and outdated versions of it: %s', (_what, device, isIos, isOutdated) => {
  expect([isIosBrowser(device), isOutdatedIosBrowser(device)]).toEqual([isIos, isOutdated])
  vi.stubGlobal('window', { QuorvinMobile: { native: true } })
  expect([isIosBrowser(device), isOutdatedIosBrowser(device)]).toEqual([false, false])
})

test.each([
  ['the phone’s own browser', createIphone('Version/17.0'), true],
  ['another browser on a phone', createIphone('CriOS/120.0'), false],
  ['a computer', mac, false],
])('%s can offer to install the app: %s', (_what, device, isOwn) => {
  expect(isIosSafari(device)).toBe(isOwn)
})
