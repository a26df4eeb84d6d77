import { useState } from 'react'
import { useSession } from '../../../kit/data/index.ts'
import type { WorkspaceProvider } from '../../../lib/panels.ts'
import { localStore } from '../../../lib/storage.ts'

const VALID_SCOPE = /^[a-z0-9:_-]{1,80}$/i

/**
 * Returns the scope (ID) of the view that was opened last, and a function that changes it. It is
 * remembered for each user and external service.
 */
export function useRememberedView(provider: WorkspaceProvider, defaultScope: string) {
  const key = useSession(({ user }) =>
    user?.id
      ? `qv:integration:last-view:${user.account_id ?? 'user'}:${user.id}:${provider}`
      : null,
  )
  const readStoredScope = () => {
    const storedScope = key && localStore.read(key)
    return { key, scope: storedScope && VALID_SCOPE.test(storedScope) ? storedScope : defaultScope }
  }
  const [state, setState] = useState(readStoredScope)
  const current = state.key === key ? state : readStoredScope()
  // Another user has signed in, or the provider is a different one.
  if (current !== state) setState(current)
  return [
    current.scope,
    (scope: string) => {
      if (key) localStore.write(key, scope)
      setState({ key, scope })
    },
  ] as const
}
