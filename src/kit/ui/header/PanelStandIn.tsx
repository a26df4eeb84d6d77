import type { ReactNode } from 'react'
import { Button } from '../controls/Button.tsx'
import { IconButton } from '../controls/IconButton.tsx'
import { MissingCode } from '../lists/MissingCode.tsx'
import { Skeleton } from '../lists/Skeleton.tsx'
import './panel-stand-in.css'

export interface PanelWaysOut {
  onClose: () => void
  /** For example, "Back to Contacts". */
  backLabel?: string | undefined
  onBack?: (() => void) | undefined
}

interface PanelMissingProps extends PanelWaysOut {
  failure: unknown
  onRetry: () => void
}

/** Replaces a panel whose code couldn't be loaded. */
export const PanelMissing = ({ failure, onRetry, ...ways }: PanelMissingProps) => (
  <PanelStandIn {...ways}>
    <MissingCode title="This panel could not be loaded" {...{ failure, onRetry }} />
  </PanelStandIn>
)

/** Replaces a panel that is loading after a click on "Try again". */
export const PanelAwaited = (ways: PanelWaysOut) => (
  <PanelStandIn {...ways}>
    <Skeleton />
  </PanelStandIn>
)

interface PanelStandInProps extends PanelWaysOut {
  children: ReactNode
}

/** A placeholder for a panel, with the same buttons to close it and go back. */
export const PanelStandIn = ({ onClose, backLabel, onBack, children }: PanelStandInProps) => (
  <div className="qv-panel-stand-in">
    <header>
      {onBack && (
        <Button tone="quiet" size="small" icon="back" onClick={onBack}>
          {backLabel}
        </Button>
      )}
      <IconButton
        icon="close"
        label="Close panel"
        title="Close"
        data-qv-panel-control="close"
        onClick={onClose}
      />
    </header>
    {children}
  </div>
)
