import { Notice, PanelFrame, Skeleton } from '../../../kit/ui/index.ts'

interface NoDetailsProps {
  error: string | null
  onRetry: () => void
  onClose: () => void
}

/** Stands in for research of which nothing is known yet, or can't be read. */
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
