import { randomUUID } from 'node:crypto'

export type Tokens = ReturnType<typeof createTokens>

/**
 * The bearer tokens that phones sign in with. They stay valid until they are revoked, even if the
 * service restarts.
 */
export function createTokens() {
  const revoked = new Set<string>()

  return {
    issue: () => `local-${randomUUID()}`,
    revoke: (request: Request) => revoked.add(getToken(request) ?? ''),
    /** Browsers don't send a token, because they have a session cookie. */
    isValid(request: Request): boolean {
      const token = getToken(request)
      return token === null || (token.startsWith('local-') && !revoked.has(token))
    },
  }
}

export const getToken = ({ headers }: Request): string | null =>
  headers.get('authorization')?.replace(/^Bearer /, '') ?? null
