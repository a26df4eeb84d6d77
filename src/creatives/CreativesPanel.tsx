import type { ProjectCreative } from '../kit/panels/index.ts'
import { lazyPiece, MissingCode, PanelFrame, Skeleton } from '../kit/ui/index.ts'
import { ProjectResourceViewer } from '../panels/projects/index.ts'
import type { StudioPanelProps } from './panel/StudioPanel.tsx'

interface CreativesPanelProps extends StudioPanelProps {
  /** What somebody has shared into a project, which everybody there can look at. */
  selection: ProjectCreative | null
}

const Studio = lazyPiece<StudioPanelProps>(
  () => import('./panel/StudioPanel.tsx'),
  ({ isOpen, onClose }) => (
    <PanelFrame isOpen={isOpen} title="Creatives" onClose={onClose}>
      <Skeleton shape="cards" />
    </PanelFrame>
  ),
  (onRetry, failure, { isOpen, onClose }) => (
    <PanelFrame isOpen={isOpen} title="Creatives" onClose={onClose}>
      <MissingCode title="Creatives could not be loaded" failure={failure} onRetry={onRetry} />
    </PanelFrame>
  ),
)

/** A project's shared item, or the studio: each has its own code. */
export default function CreativesPanel({ selection, ...studio }: CreativesPanelProps) {
  if (selection) return <ProjectResourceViewer selection={selection} onClose={studio.onClose} />
  return <Studio key={studio.scope} {...studio} />
}
