import type { ReactNode } from 'react'
import { Button } from '../controls/Button.tsx'
import { IconButton } from '../controls/IconButton.tsx'
import { CodeLoadError } from '../lists/CodeLoadError.tsx'
import { Skeleton } from '../lists/Skeleton.tsx'
import './panel-stand-in.css'

export interface PanelExitProps {
  onClose: () => void
  /** Text of the back link, such as "Back to Contacts". */
  backLabel?: string | undefined
  onBack?: (() => void) | undefined
}

interface PanelLoadErrorProps extends PanelExitProps {
  failure: unknown
  onRetry: () => void
}

/** Replaces a panel whose code couldn't be loaded. */
export const PanelLoadError = ({ failure, onRetry, ...exitProps }: PanelLoadErrorProps) => (
  <PanelPlaceholder {...exitProps}>
    <CodeLoadError title="This panel could not be loaded" failure={failure} onRetry={onRetry} />
  </PanelPlaceholder>
)

/**
 * Displayed while a panel is loading, if the panel has a back link or the user has clicked "Try
 * again".
 */
export const PanelLoadingPlaceholder = (exitProps: PanelExitProps) => (
  <PanelPlaceholder {...exitProps}>
    <Skeleton />
  </PanelPlaceholder>
)

interface PanelPlaceholderProps extends PanelExitProps {
  children: ReactNode
}

/** A placeholder for a panel, with the same buttons to close it and go back. */
export const PanelPlaceholder = ({
  onClose,
  backLabel,
  onBack,
  children,
}: PanelPlaceholderProps) => (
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
