import { randomUUID } from 'node:crypto'

export type Tokens = ReturnType<typeof createTokens>

/**
 * The bearer tokens of phones. They stay valid after a restart of the service, until they are
 * revoked.
 */
export function createTokens() {
  const revoked = new Set<string>()

  return {
    issue: () => `local-${randomUUID()}`,
    revoke: (request: Request) => revoked.add(getToken(request) ?? ''),
    /** Browsers don't send a token, because they have a session cookie. */
    accept(request: Request): boolean {
      const token = getToken(request)
      return token === null || (token.startsWith('local-') && !revoked.has(token))
    },
  }
}

export const getToken = ({ headers }: Request): string | null =>
  headers.get('authorization')?.replace(/^Bearer /, '') ?? null
