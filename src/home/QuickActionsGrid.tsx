import type { ReactNode } from 'react'
import { UiIcon } from '../kit/icons/index.ts'
import './quick-actions.css'

interface QuickAction {
  label: string
  /** Unavailable actions aren't shown. */
  isAvailable: boolean
  run: () => void
}

interface QuickActionsGridProps {
  actions: readonly QuickAction[]
  headerAction?: ReactNode
}

/** Block of small buttons for common first steps. */
export function QuickActionsGrid({ actions, headerAction }: QuickActionsGridProps) {
  return (
    <div className="qv-quick-actions qv-shape-container">
      <header>
        <UiIcon name="bolt" />
        <b>Quick Actions</b>
        {headerAction}
      </header>
      <div>
        {actions
          .filter(({ isAvailable }) => isAvailable)
          .map(({ label, run }) => (
            <button key={label} type="button" onClick={run}>
              {label}
            </button>
          ))}
      </div>
    </div>
  )
}
