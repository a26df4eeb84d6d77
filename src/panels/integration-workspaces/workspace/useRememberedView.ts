import { useState } from 'react'
import { useSession } from '../../../kit/data/index.ts'
import type { WorkspaceProvider } from '../../../lib/panels.ts'
import { localStore } from '../../../lib/storage.ts'

const VIEW = /^[a-z0-9:_-]{1,80}$/i

/**
 * Returns the view of an external service's records that was opened last, and a function that
 * changes it. The view is remembered for each user and account.
 */
export function useRememberedView(provider: WorkspaceProvider, defaultView: string) {
  const key = useSession(({ user }) =>
    user?.id
      ? `qv:integration:last-view:${user.account_id ?? 'user'}:${user.id}:${provider}`
      : null,
  )
  const readStoredView = () => {
    const storedView = key && localStore.read(key)
    return { key, view: storedView && VIEW.test(storedView) ? storedView : defaultView }
  }
  const [state, setState] = useState(readStoredView)
  const current = state.key === key ? state : readStoredView()
  if (current !== state) setState(current)
  return [
    current.view,
    (view: string) => {
      if (key) localStore.write(key, view)
      setState({ key, view })
    },
  ] as const
}
