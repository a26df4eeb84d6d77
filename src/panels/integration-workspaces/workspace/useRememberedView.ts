import { useState } from 'react'
import { useSession } from '../../../kit/data/index.ts'
import type { WorkspaceProvider } from '../../../lib/panels.ts'
import { localStore } from '../../../lib/storage.ts'

const VIEW = /^[a-z0-9:_-]{1,80}$/i

/** Remembers the last view for each user and account. */
export function useRememberedView(provider: WorkspaceProvider, defaultView: string) {
  const key = useSession(({ user }) =>
    user?.id
      ? `qv:integration:last-view:${user.account_id ?? 'user'}:${user.id}:${provider}`
      : null,
  )
  const recall = () => {
    const known = key && localStore.read(key)
    return { key, view: known && VIEW.test(known) ? known : defaultView }
  }
  const [state, setState] = useState(recall)
  const current = state.key === key ? state : recall()
  if (current !== state) setState(current)
  return [
    current.view,
    (view: string) => {
      if (key) localStore.write(key, view)
      setState({ key, view })
    },
  ] as const
}
