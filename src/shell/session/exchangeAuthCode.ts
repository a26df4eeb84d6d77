/*
 * Turns the callback URL of a sign-in into a stored access token and then reloads the page. A
 * session that still works takes precedence. Otherwise the URL must carry the state kept in the
 * device's secrets, and its code is sent to the service together with the stored verifier.
 * Callbacks that are refused lead back to the sign-in screen, with a message unless the code was
 * already used.
 */
import { device } from '../device/native.ts'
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

/** Exchanges the code in the URL for an access token, or shows why the sign-in has failed. */
export async function exchangeAuthCode(url: string): Promise<void> {
  if ((await getAccessToken()) && (await resumeExistingSession())) return

  const query = new URL(url).searchParams
  const [code, state] = [query.get('code'), query.get('state')]
  const codeHash = code && (await sha256Hex(code))
  // After a restart, the system can report the callback of an earlier sign-in again.
  const isCodeUsed = codeHash && codeHash === (await device.secrets.read('consumed_auth_code'))
  // Leaves `auth_state` and `auth_verifier` in place, so that a newer sign-in can still be
  // completed.
  if (isCodeUsed) return showSignIn()

  const verifier = await device.secrets.read('auth_verifier')
  const expectedState = await device.secrets.read('auth_state')
  // An empty or absent `state` must not count, because null would equal a stored state that is
  // absent too.
  const isOwnSignIn = verifier !== null && Boolean(state) && state === expectedState
  const isAccountUnavailable =
    device.platform === 'android' && query.get('error') === 'account_unavailable'
  // The error only counts with a matching state. Otherwise the URL gets the `UNVERIFIED` message
  // below.
  if (isOwnSignIn && isAccountUnavailable) {
    await clearSignInSecretsAndCloseBrowser()
    return showSignIn(UNAVAILABLE)
  }
  if (!isOwnSignIn || !code || !codeHash) return showSignIn(UNVERIFIED)

  showSigningInScreen()
  const { token, error } = await requestAccessToken({ code, state, code_verifier: verifier })
  if (!token) return showSignIn(error || EXPIRED)
  await device.secrets.write('access_token', token)
  // Written after the token, so that a code only counts as used once its token is stored.
  await device.secrets.write('consumed_auth_code', codeHash)
  await clearSignInSecretsAndCloseBrowser()
  location.reload()
}

/**
 * Continues with the session of an earlier sign-in. Returns false if it is no longer valid or the
 * service didn't respond.
 */
async function resumeExistingSession(): Promise<boolean> {
  // Wait for the start of the app before reading `isAppLoaded`, so that an app that has just
  // loaded isn't reloaded.
  await shell.boot
  if (shell.isAppLoaded) return true
  showSigningInScreen()
  if (!(await isSessionValid())) return false
  await clearSignInSecretsAndCloseBrowser()
  // The app has failed to start, although the session is valid. Start it again.
  location.reload()
  return true
}

const isSessionValid = () =>
  requestSessionData().then(
    ({ ok }) => ok,
    () => false,
  )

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
  // A successful response without a token or error gives two empty strings, and the caller then
  // shows `EXPIRED`. A token in a failed response is ignored.
  return {
    token: response.ok ? getResponseFieldText('access_token') : '',
    error: getResponseFieldText('error'),
  }
}

async function clearSignInSecretsAndCloseBrowser(): Promise<void> {
  await device.secrets.remove('auth_state')
  await device.secrets.remove('auth_verifier')
  // An error on closing is ignored, so that the callers still reload or show their message.
  await device.browser.close().catch(() => {})
}
