import { randomUUID } from 'node:crypto'

export type Tokens = ReturnType<typeof createTokens>

/** The bearer tokens of phones. One stays good through a restart of the service, until it is revoked. */
export function createTokens() {
  const revoked = new Set<string>()

  return {
    issue: () => `local-${randomUUID()}`,
    revoke: (request: Request) => revoked.add(tokenOf(request) ?? ''),
    /** A browser page brings no token: its session is a cookie. */
    accept(request: Request): boolean {
      const token = tokenOf(request)
      return token === null || (token.startsWith('local-') && !revoked.has(token))
    },
  }
}

export const tokenOf = ({ headers }: Request): string | null =>
  headers.get('authorization')?.replace(/^Bearer /, '') ?? null
