import type { ReactNode } from 'react'
import { UiIcon } from '../kit/icons/index.ts'
import './quick-actions.css'

interface QuickAction {
  label: string
  run: (() => void) | undefined
}

interface QuickActionsGridProps {
  actions: readonly QuickAction[]
  headerAction?: ReactNode
}

/** Section "Quick Actions" with a button for each common request. */
export function QuickActionsGrid({ actions, headerAction }: QuickActionsGridProps) {
  return (
    <div className="qv-quick-actions qv-shape-container">
      <header>
        <UiIcon name="bolt" />
        <b>Quick Actions</b>
        {headerAction}
      </header>
      <div>
        {actions.map(({ label, run }) => (
          <button key={label} type="button" onClick={run}>
            {label}
          </button>
        ))}
      </div>
    </div>
  )
}
