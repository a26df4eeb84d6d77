import { createHash, randomUUID } from 'node:crypto'
import { getBearerToken } from '../../world/tokens.ts'
import { refuse, type Call, type World } from '../../world/world.ts'
import session, { isAccountOwner } from '../app/session.ts'
import { renderContinueAsUserLink, renderStandalonePage } from '../app/signIn.ts'
import accountSettings from '../settings/account.ts'

interface Registration {
  token: string
  platform: string
  device_id: string
  app_version: string
}

/**
 * Endpoints of the phone app for its sign-in (with PKCE), its session and its registered devices.
 */
export default function phone(world: World) {
  const challenges = new Map<string, { challenge: string; state: string }>()
  const devices = new Map<string, Registration>()

  world.on('GET /mobile/authorize', ({ query }) => {
    const [platform, state, challenge] = ['platform', 'state', 'code_challenge'].map((name) =>
      query.get(name),
    )
    if (!platform || !state || !/^[\w-]{43}$/.test(challenge ?? ''))
      throw refuse(422, 'This sign-in address is incomplete.')
    const returnPath = query.get('return_path')
    if (returnPath !== null) return redirectToApp(returnPath)
    const code = randomUUID()
    challenges.set(code, { challenge: challenge!, state })
    return renderStandalonePage(
      'Sign in to Quorvin',
      renderPhoneAppLink(world, new URLSearchParams({ code, state })),
    )
  })

  world.on('POST /api/mobile/auth/exchange', ({ json }) => {
    const { code = '', state, code_verifier: verifier, device_id: device } = json<Exchange>()
    const existing = challenges.get(code)
    // Each sign-in code can only be tried once.
    challenges.delete(code)
    const proof = createHash('sha256')
      .update(verifier ?? '')
      .digest('base64url')
    if (!device || !existing || existing.state !== state || existing.challenge !== proof)
      throw refuse(422, 'That sign-in is no longer valid. Please try again.')
    return { access_token: world.tokens.issue() }
  })

  world.on('GET /api/mobile/bootstrap', ({ request }) => {
    requireBearerToken(request)
    return { ...world.use(session), themeCss: world.use(accountSettings).getThemeCss() }
  })

  world.on('POST /api/mobile/devices/register', ({ request, json }) => {
    requireBearerToken(request)
    const device = json<Registration>()
    if (!isComplete(device)) throw refuse(422, 'Send token, platform, device_id and app_version.')
    devices.set(device.device_id, device)
  })
  world.on('DELETE /api/mobile/devices', ({ request, json }) => {
    requireBearerToken(request)
    devices.delete(json<Registration>().device_id ?? '')
  })
  world.on('POST /api/mobile/logout', ({ request }) => {
    requireBearerToken(request)
    world.tokens.revoke(request)
  })
  world.on('DELETE /api/mobile/account', (call) => deleteAccount(world, call))
  return { devices }
}

interface Exchange {
  code: string
  state: string
  code_verifier: string
  device_id: string
}

const isComplete = (device: Partial<Registration>): device is Registration =>
  Boolean(device.token && device.platform && device.device_id && device.app_version)

function requireBearerToken(request: Request): void {
  if (!getBearerToken(request)) throw refuse(401, 'Unauthenticated.')
}

/**
 * Redirects to a path within the app. Paths that begin with two slashes or a backslash are refused,
 * because they lead to another host.
 */
function redirectToApp(path: string): Response {
  if (!/^\/(?![/\\])/.test(path)) throw refuse(422, 'This address isn’t part of Quorvin.')
  return new Response(null, { status: 302, headers: { Location: path } })
}

/**
 * Renders the link that returns to the phone app after signing in. Desktop browsers can't open the
 * app, so there the page sends the link's address to the window that opened it.
 */
const renderPhoneAppLink = (world: World, callbackParams: URLSearchParams) =>
  `${renderContinueAsUserLink(world, `quorvin://auth/callback?${callbackParams}`)}
   <script>document.querySelector('a').onclick = (event) => opener?.postMessage(event.target.href, '*')</script>`

/**
 * Closes the account. Users who don't own it can only send a request to the owner. Any password
 * works, except "wrong".
 */
function deleteAccount(world: World, { request, json }: Call) {
  requireBearerToken(request)
  const { password, confirmation, scope } = json<Record<string, string>>()
  if (confirmation !== 'DELETE') throw refuse(422, 'Type DELETE to confirm.')
  if (!password || password === 'wrong') throw refuse(422, 'That password is not correct.')
  if (scope !== 'account' || !isAccountOwner(world.use(session)))
    return { message: 'Your request was sent to the owner of the account.', access_disabled: false }
  world.tokens.revoke(request)
  return {
    message: 'Your account is closed and will be deleted in 30 days.',
    access_disabled: true,
  }
}
