import { Button, EmptyState, PanelStandIn, Skeleton } from '../../kit/ui/index.ts'
import { WaitingHere } from './WaitingHere.tsx'

interface ProblemProps {
  title: string
  text: string
  onRetry: () => void
  onClose: () => void
}

export const PanelLoading = ({ onClose }: { onClose: () => void }) => (
  <PanelStandIn onClose={onClose}>
    <Skeleton />
    <WaitingHere />
  </PanelStandIn>
)

export const PanelProblem = ({ title, text, onRetry, onClose }: ProblemProps) => (
  <PanelStandIn onClose={onClose}>
    <div role="alert">
      <EmptyState
        icon="warning"
        title={title}
        text={text}
        action={<Button onClick={onRetry}>Try again</Button>}
      />
    </div>
  </PanelStandIn>
)
