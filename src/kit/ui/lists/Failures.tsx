import type { ComponentProps } from 'react'
import type { Action } from '../../data/useAction.ts'
import type { Loaded } from '../../data/useLoad.ts'
import { Notice } from './Notice.tsx'
import { Refusal } from './Refusal.tsx'
import './failures.css'

export interface FailuresProps {
  /** What `useLoad` or `usePagedList` gives: a failure offers to load again. */
  load?: Pick<Loaded<unknown>, 'error' | 'reload' | 'refreshing'> | undefined
  /** What `useAction` gives: a failure can be taken away. */
  action?: Pick<Action, 'error' | 'clearError'> | undefined
}

/** What went wrong in one place of a panel; it stays in view while the rest scrolls. */
export function Failures({
  load,
  action,
  retryLabel,
}: FailuresProps & Pick<ComponentProps<typeof Notice>, 'retryLabel'>) {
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
      <Refusal onDismiss={action?.clearError}>{action?.error}</Refusal>
    </div>
  )
}
