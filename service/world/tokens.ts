import { randomUUID } from 'node:crypto'

export type Tokens = ReturnType<typeof createAccessTokenManager>

/**
 * The bearer tokens that phones sign in with. They stay valid until they are revoked, even if the
 * service restarts.
 */
export function createAccessTokenManager() {
  const revoked = new Set<string>()

  return {
    issue: () => `local-${randomUUID()}`,
    revoke: (request: Request) => revoked.add(getBearerToken(request) ?? ''),
    /**
     * Returns whether a request has a valid token. Requests without a token are valid, too, because
     * browsers use a session cookie instead.
     */
    isValid(request: Request): boolean {
      const token = getBearerToken(request)
      return token === null || (token.startsWith('local-') && !revoked.has(token))
    },
  }
}

export const getBearerToken = ({ headers }: Request): string | null =>
  headers.get('authorization')?.replace(/^Bearer /, '') ?? null
