import type { ReactNode } from 'react'
import { IconButton } from '../controls/IconButton.tsx'
import { MissingCode } from '../lists/MissingCode.tsx'
import { Skeleton } from '../lists/Skeleton.tsx'
import './panel-stand-in.css'

interface PanelMissingProps {
  failure: unknown
  onRetry: () => void
  onClose: () => void
}

/** Stands in for a panel whose code didn't come. */
export const PanelMissing = ({ onClose, ...rest }: PanelMissingProps) => (
  <PanelStandIn onClose={onClose}>
    <MissingCode title="This panel could not be loaded" {...rest} />
  </PanelStandIn>
)

/** Stands in for one that is on its way, after "Try again". */
export const PanelAwaited = ({ onClose }: Pick<PanelMissingProps, 'onClose'>) => (
  <PanelStandIn onClose={onClose}>
    <Skeleton />
  </PanelStandIn>
)

/** Stands in a panel's place, and closes like one. */
export const PanelStandIn = ({
  onClose,
  children,
}: {
  onClose: () => void
  children: ReactNode
}) => (
  <div className="qv-panel-stand-in">
    <IconButton
      icon="close"
      label="Close panel"
      title="Close"
      data-qv-panel-control="close"
      onClick={onClose}
    />
    {children}
  </div>
)
