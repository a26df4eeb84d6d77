import { expect, test } from 'vitest'
import { pkceChallenge, randomToken, sha256Hex } from './proofKey.ts'

test('random tokens have the expected length and only contain characters that are safe in URLs', () => {
  expect(randomToken()).toMatch(/^[\w-]{43}$/)
  expect(randomToken(48)).toMatch(/^[\w-]{64}$/)
  expect(randomToken(16)).toMatch(/^[\w-]{22}$/)
  expect(randomToken()).not.toBe(randomToken())
})

test('PKCE challenges and SHA-256 hashes match known examples', async () => {
  // Example from RFC 7636.
  expect(await pkceChallenge('dBjftJeZ4CVP-mB92K27uhbUJU1p1r_wW1gFWFOEjXk')).toBe(
    'E9Melhoa2OwvFrEMTJguCHaoeK1t8URWbuGJSstw-cM',
  )
  expect(await sha256Hex('abc')).toBe(
    'ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad',
  )
})
