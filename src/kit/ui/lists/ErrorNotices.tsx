import type { ComponentProps } from 'react'
import type { Action } from '../../data/useActionRunner.ts'
import type { Loaded } from '../../data/useLoad.ts'
import { Notice } from './Notice.tsx'
import { ActionError } from './ActionError.tsx'
import './failures.css'

export interface ErrorNoticesProps {
  /** The result of `useLoad` or `usePagedList`. After an error, the user can load it again. */
  load?: Pick<Loaded<unknown>, 'error' | 'reload' | 'refreshing'> | undefined
  /** The result of `useActionRunner`. The user can dismiss its error. */
  action?: Pick<Action, 'error' | 'clearError'> | undefined
}

/** The errors of one part of a panel. They stay in view while the rest scrolls. */
export function ErrorNotices({
  load,
  action,
  retryLabel,
}: ErrorNoticesProps & Pick<ComponentProps<typeof Notice>, 'retryLabel'>) {
  if (!load?.error && !action?.error) return null
  return (
    <div className="qv-failures">
      {load?.error && (
        <Notice
          tone="error"
          retryLabel={retryLabel}
          retrying={load.refreshing}
          onRetry={() => void load.reload()}
        >
          {load.error}
        </Notice>
      )}
      <ActionError onDismiss={action?.clearError}>{action?.error}</ActionError>
    </div>
  )
}
