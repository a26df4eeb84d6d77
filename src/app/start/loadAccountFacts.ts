import { createClient } from '../../lib/http.ts'
import { csrfToken, type ToolMenu } from '../../lib/session.ts'
import type { AccountState } from '../state/account.ts'
import type { Step } from './steps.ts'

interface Fact {
  path: string
  read: (answer: Record<string, unknown>) => Partial<AccountState>
}

/** What the page doesn't bring along. */
const FACTS: readonly Fact[] = [
  {
    path: '/api/creatives/availability',
    read: ({ enabled }) => ({ creativesAvailable: enabled === true }),
  },
  {
    path: '/api/tool-menu/workspace',
    read: (answer) => ({ workspaceMenu: answer as ToolMenu }),
  },
  {
    path: '/api/account-settings',
    read: ({ is_owner }) => ({ isOwner: is_owner === true }),
  },
]

const request = createClient({ fallback: 'The account could not be read.' })

/** Without an answer the app goes on with what it assumed at first. */
export const loadAccountFacts: Step = ({ account }) => {
  const loading = new AbortController()
  const { signal } = loading
  for (const { path, read } of FACTS)
    request(path, { signal, headers: { 'X-CSRF-TOKEN': csrfToken() } }).then(
      (answer) => account.setState(read(answer)),
      () => {},
    )
  return () => loading.abort()
}
