import type { ReactNode } from 'react'
import { Button, EmptyState, IconButton, MissingCode, Skeleton } from '../../kit/ui/index.ts'
import { WaitingHere } from './WaitingHere.tsx'
import './panel-stand-in.css'

interface ProblemProps {
  title: string
  text: string
  onRetry: () => void
  onClose: () => void
}

interface MissingProps extends Pick<ProblemProps, 'onRetry' | 'onClose'> {
  failure: unknown
}

export const PanelLoading = ({ onClose }: { onClose: () => void }) => (
  <StandIn onClose={onClose}>
    <Skeleton />
    <WaitingHere />
  </StandIn>
)

export const PanelProblem = ({ title, text, onRetry, onClose }: ProblemProps) => (
  <StandIn onClose={onClose}>
    <div role="alert">
      <EmptyState
        icon="warning"
        title={title}
        text={text}
        action={<Button onClick={onRetry}>Try again</Button>}
      />
    </div>
  </StandIn>
)

/** Its code didn't come. */
export const PanelMissing = ({ onClose, ...rest }: MissingProps) => (
  <StandIn onClose={onClose}>
    <MissingCode title="This panel could not be loaded" {...rest} />
  </StandIn>
)

/** Stands in a panel's place, and closes like one. */
function StandIn({ onClose, children }: { onClose: () => void; children: ReactNode }) {
  return (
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
}
