import { device } from '../device/native.ts'
import { parseAppUrl } from '../links/parseAppUrl.ts'
import { nativeFetch, REQUEST_TIMEOUT_MS } from '../requests/nativeFetch.ts'
import { showSignIn, showSigningInScreen } from '../screens/signIn.ts'
import { appVersion, serviceOrigin } from '../settings.ts'
import { shell } from '../state.ts'
import { requestSessionData } from './bootstrap.ts'
import { getAccessToken, getDeviceId } from './identity.ts'
import { sha256Hex } from './proofKey.ts'

const UNVERIFIED = 'Quorvin could not verify that sign-in response. Please try again.'
const EXPIRED = 'That sign-in expired. Please try again.'
const UNAVAILABLE =
  'This account is not currently available in Quorvin. Please contact your account administrator or support.'

let latestCallback: typeof shell.signInCallback = null

/**
 * Completes the sign-in if the URL is its callback. Returns whether the URL was a callback, even if
 * the sign-in has failed.
 */
export async function handleAuthCallback(url: string): Promise<boolean> {
  const address = parseAppUrl(url, device.platform)
  if (address?.host !== 'auth' || address.path !== '/callback') return false
  // Handle each callback only once. During the start, it is reported both as an event and as the
  // URL that launched the app.
  const knownCallback = shell.hasBootEnded ? shell.signInCallback : latestCallback
  if (knownCallback?.url === url) return knownCallback.done
  const callback = { url, done: exchangeAuthCode(url) }
  latestCallback = shell.signInCallback = callback
  try {
    return await callback.done
  } finally {
    if (shell.signInCallback === callback) shell.signInCallback = null
  }
}

async function exchangeAuthCode(url: string): Promise<true> {
  if (await getAccessToken()) {
    await shell.boot
    if (shell.isAppLoaded) return true
    // The app failed to start: either the service didn't respond, or the session is no longer
    // valid.
    showSigningInScreen()
    if (await isSessionValid()) {
      await clearSignInSecretsAndCloseBrowser()
      location.reload()
      return true
    }
  }
  const query = new URL(url).searchParams
  const [code, state] = [query.get('code'), query.get('state')]
  const digest = code && (await sha256Hex(code))
  if (digest && digest === (await device.secrets.read('consumed_auth_code')))
    return returnToSignInScreen('')

  const verifier = await device.secrets.read('auth_verifier')
  const expected = await device.secrets.read('auth_state')
  const isOwnSignIn = verifier !== null && Boolean(state) && state === expected
  if (
    isOwnSignIn &&
    device.platform === 'android' &&
    query.get('error') === 'account_unavailable'
  ) {
    await clearSignInSecretsAndCloseBrowser()
    return returnToSignInScreen(UNAVAILABLE)
  }
  if (!isOwnSignIn || !code || !digest) return returnToSignInScreen(UNVERIFIED)

  showSigningInScreen()
  const { token, error } = await requestAccessToken({ code, state, code_verifier: verifier })
  if (!token) return returnToSignInScreen(error || EXPIRED)
  await device.secrets.write('access_token', token)
  await device.secrets.write('consumed_auth_code', digest)
  await clearSignInSecretsAndCloseBrowser()
  location.reload()
  return true
}

const isSessionValid = () =>
  requestSessionData().then(
    ({ ok }) => ok,
    () => false,
  )

function returnToSignInScreen(message: string): true {
  showSignIn(message)
  return true
}

async function requestAccessToken(proof: object): Promise<{ token: string; error: string }> {
  const response = await nativeFetch(`${serviceOrigin}/api/mobile/auth/exchange`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Accept: 'application/json' },
    credentials: 'omit',
    signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS),
    body: JSON.stringify({
      ...proof,
      device_id: await getDeviceId(),
      device_name: navigator.platform,
      app_version: appVersion,
    }),
  })
  const body = (await response.json().catch(() => null)) as Record<string, unknown> | null
  const getResponseFieldText = (field: string) =>
    typeof body?.[field] === 'string' ? body[field] : ''
  return {
    token: response.ok ? getResponseFieldText('access_token') : '',
    error: getResponseFieldText('error'),
  }
}

async function clearSignInSecretsAndCloseBrowser(): Promise<void> {
  await device.secrets.remove('auth_state')
  await device.secrets.remove('auth_verifier')
  await device.browser.close().catch(() => {})
}
