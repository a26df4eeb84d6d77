import { expect, test, vi } from 'vitest'

test('the intake address contains the account’s slug', async () => {
  vi.stubEnv('VITE_INTAKE_EMAIL', 'mail@in.example')
  const { getIntakeEmailAddress: intakeAddress } = await import('./intakeAddress.ts')
  expect(intakeAddress('harbor')).toBe('mail+harbor@in.example')
  expect(intakeAddress('')).toBe('mail@in.example')
  vi.unstubAllEnvs()
})
