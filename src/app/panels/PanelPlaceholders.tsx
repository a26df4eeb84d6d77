import {
  Button,
  EmptyState,
  PanelPlaceholder,
  Skeleton,
  type PanelExitProps,
} from '../../kit/ui/index.ts'
import { WaitingForSaveNotice } from './WaitingForSaveNotice.tsx'

interface PanelProblemProps extends PanelExitProps {
  title: string
  text: string
  onRetry: () => void
}

export const PanelLoading = (exitProps: PanelExitProps) => (
  <PanelPlaceholder {...exitProps}>
    <Skeleton />
    <WaitingForSaveNotice />
  </PanelPlaceholder>
)

export const PanelProblem = ({ title, text, onRetry, ...exitProps }: PanelProblemProps) => (
  <PanelPlaceholder {...exitProps}>
    <div role="alert">
      <EmptyState
        icon="warning"
        title={title}
        text={text}
        action={<Button onClick={onRetry}>Try again</Button>}
      />
    </div>
  </PanelPlaceholder>
)
