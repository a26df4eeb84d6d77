import type { ComponentProps } from 'react'
import type { Action } from '../../data/useActionRunner.ts'
import type { Loaded } from '../../data/useLoad.ts'
import { Notice } from './Notice.tsx'
import { ActionError } from './ActionError.tsx'
import './failures.css'

export interface ErrorNoticesProps {
  /** The result of `useLoad` or `usePagedList`. After an error, the user can load it again. */
  loadState?: Pick<Loaded<unknown>, 'error' | 'reload' | 'refreshing'> | undefined
  /** The result of `useActionRunner`. The user can dismiss its error. */
  actionRunner?: Pick<Action, 'error' | 'clearError'> | undefined
}

/** The errors of one part of a panel. They stay in view while the rest scrolls. */
export function ErrorNotices({
  loadState,
  actionRunner,
  retryLabel,
}: ErrorNoticesProps & Pick<ComponentProps<typeof Notice>, 'retryLabel'>) {
  if (!loadState?.error && !actionRunner?.error) return null
  return (
    <div className="qv-failures">
      {loadState?.error && (
        <Notice
          tone="error"
          retryLabel={retryLabel}
          retrying={loadState.refreshing}
          onRetry={() => void loadState.reload()}
        >
          {loadState.error}
        </Notice>
      )}
      <ActionError onDismiss={actionRunner?.clearError}>{actionRunner?.error}</ActionError>
    </div>
  )
}
