import { device } from '../device/native.ts'
import { serviceOrigin } from '../settings.ts'
import { pkceChallenge, randomToken } from './proofKey.ts'

/**
 * Returns the URL of the service's sign-in page, with the `state` and `verifier` for completing the
 * sign-in. With a `returnPath`, the sign-in page redirects to that page of the service.
 */
export async function buildAuthorizationRequest(returnPath?: string) {
  const state = randomToken(32)
  const verifier = randomToken(48)
  const query = new URLSearchParams({
    platform: device.platform,
    state,
    code_challenge: await pkceChallenge(verifier),
    ...(returnPath !== undefined && { return_path: returnPath }),
  })
  return { url: `${serviceOrigin}/mobile/authorize?${query}`, state, verifier }
}
