import { device } from '../device/native.ts'
import { parseAppUrl } from '../links/parseAppUrl.ts'
import { shell } from '../state.ts'
import { exchangeAuthCode } from './exchangeAuthCode.ts'

/** The last callback since the page was loaded. Unlike `shell.signInCallback`, it stays set. */
let lastCallback: typeof shell.signInCallback = null

/**
 * Completes the sign-in if the URL is its callback. Returns whether the URL was a callback, even if
 * the sign-in has failed.
 */
export async function handleAuthCallback(url: string): Promise<boolean> {
  const address = parseAppUrl(url, device.platform)
  if (address?.host !== 'auth' || address.path !== '/callback') return false
  const handledCallback = findHandledCallback(url)
  if (handledCallback) {
    await handledCallback.done
    return true
  }
  const callback = { url, done: exchangeAuthCode(url) }
  lastCallback = shell.signInCallback = callback
  try {
    await callback.done
  } finally {
    if (shell.signInCallback === callback) shell.signInCallback = null
  }
  return true
}

/** Returns the callback with the same URL if it must not be handled again. */
function findHandledCallback(url: string) {
  // While the app starts, the system reports a callback twice: as an event, and as the URL that has
  // launched the app. The first sign-in may already have ended when the second report arrives.
  // Later, a callback is only ignored while the same one is pending.
  const callback = shell.hasBootEnded ? shell.signInCallback : lastCallback
  return callback?.url === url ? callback : null
}
