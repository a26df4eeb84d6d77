/*
 * Tests the phone app's sign-in, logout and redirects in a new world for each test, so codes and
 * tokens don't carry over. `exchange` goes through both steps of the sign-in: it opens the
 * authorize page and trades the code found there for a token.
 */
import { beforeEach, expect, test } from 'vitest'
import { sendRequest } from '../../world/sendRequest.ts'
import { createWorld, type World } from '../../world/world.ts'
import phone from './phone.ts'

// Example values from RFC 7636, which defines proof keys.
const verifier = 'dBjftJeZ4CVP-mB92K27uhbUJU1p1r_wW1gFWFOEjXk'
/**
 * The SHA-256 hash of the verifier in base64url. The endpoint requires exactly 43 such characters.
 */
const challenge = 'E9Melhoa2OwvFrEMTJguCHaoeK1t8URWbuGJSstw-cM'

let world: World
beforeEach(() => {
  world = createWorld([phone])
})

const authorize = (more = '') =>
  world.answer(
    new Request(
      `http://local/mobile/authorize?platform=ios&state=s&code_challenge=${challenge}${more}`,
    ),
  )

async function exchange(proof: object) {
  // Each call fetches a new code, because even a failed attempt uses one up.
  const code = /code=([\w-]+)/.exec(await (await authorize()).text())?.[1]
  // The proof is spread last, so a test can replace a valid value, as `state: 'other'` does.
  return sendRequest(world, 'POST /api/mobile/auth/exchange', {
    code,
    state: 's',
    device_id: 'd',
    ...proof,
  })
}

test('the phone app only gets a token for its authorization code if it sends the matching proof key', async () => {
  expect((await exchange({ code_verifier: 'guessed' })).status).toBe(422)
  expect((await exchange({ code_verifier: verifier, state: 'other' })).status).toBe(422)
  expect((await exchange({ code_verifier: verifier })).body['access_token']).toBeTruthy()
})

test('logging out of the phone app invalidates its token', async () => {
  const { body } = await exchange({ code_verifier: verifier })
  const headers = { Authorization: `Bearer ${String(body['access_token'])}` }
  const bootstrap = async (sent: object) =>
    (await sendRequest(world, 'GET /api/mobile/bootstrap', undefined, sent)).status
  expect(await bootstrap({})).toBe(401)
  expect(await bootstrap(headers)).toBe(200)
  await sendRequest(world, 'POST /api/mobile/logout', {}, headers)
  expect(await bootstrap(headers)).toBe(401)
})

test('signing in on the phone only redirects to pages of the service', async () => {
  const lead = async (path: string) => {
    const answer = await authorize(`&return_path=${encodeURIComponent(path)}`)
    return answer.headers.get('location')
  }
  const inside = '/settings/integrations/mail?a=1'
  // Browsers read `/\` like `//`, as the start of another host. A refusal has no Location header,
  // hence null.
  expect(await Promise.all([inside, '//other.example', '/\\other.example'].map(lead))).toEqual([
    inside,
    null,
    null,
  ])
})
