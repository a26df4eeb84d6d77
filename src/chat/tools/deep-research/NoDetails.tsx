import { Notice, PanelFrame, Skeleton } from '../../../kit/ui/index.ts'

interface NoDetailsProps {
  error: string | null
  onRetry: () => void
  onClose: () => void
}

/** Displayed while nothing is known about a research run, or if its details couldn't be loaded. */
const NoDetails = ({ error, onRetry, onClose }: NoDetailsProps) => (
  <PanelFrame
    isOpen
    label="Deep Research"
    title="Research report"
    onClose={onClose}
    closeLabel="Close Deep Research panel"
  >
    {error ? (
      <Notice tone="error" onRetry={onRetry}>
        {error}
      </Notice>
    ) : (
      <Skeleton shape="text" />
    )}
  </PanelFrame>
)
export default NoDetails
