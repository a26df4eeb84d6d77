import { useState } from 'react'
import { useSession } from '../../../kit/data/index.ts'
import type { WorkspaceProvider } from '../../../lib/panels.ts'
import { localStore } from '../../../lib/storage.ts'

const VALID_VIEW_ID = /^[a-z0-9:_-]{1,80}$/i

/**
 * Returns the ID of the view that was opened last, and a function that changes it. It is remembered
 * for each user and external service.
 */
export function useRememberedView(provider: WorkspaceProvider, defaultViewId: string) {
  const key = useSession(({ user }) =>
    user?.id
      ? `qv:integration:last-view:${user.account_id ?? 'user'}:${user.id}:${provider}`
      : null,
  )
  const readStoredView = () => {
    const storedId = key && localStore.read(key)
    return { key, viewId: storedId && VALID_VIEW_ID.test(storedId) ? storedId : defaultViewId }
  }
  const [state, setState] = useState(readStoredView)
  // The key changes if another user signs in, or if the provider is a different one.
  const current = state.key === key ? state : readStoredView()
  if (current !== state) setState(current)
  return [
    current.viewId,
    (viewId: string) => {
      if (key) localStore.write(key, viewId)
      setState({ key, viewId })
    },
  ] as const
}
