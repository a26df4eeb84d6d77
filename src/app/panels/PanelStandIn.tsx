import {
  Button,
  EmptyState,
  PanelStandIn,
  Skeleton,
  type PanelWaysOut,
} from '../../kit/ui/index.ts'
import { WaitingHere } from './WaitingHere.tsx'

interface ProblemProps extends PanelWaysOut {
  title: string
  text: string
  onRetry: () => void
}

export const PanelLoading = (ways: PanelWaysOut) => (
  <PanelStandIn {...ways}>
    <Skeleton />
    <WaitingHere />
  </PanelStandIn>
)

export const PanelProblem = ({ title, text, onRetry, ...ways }: ProblemProps) => (
  <PanelStandIn {...ways}>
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
