import type { PanelProps, ProjectCreative } from '../kit/panels/index.ts'
import { ProjectResourceViewer } from '../panels/projects/index.ts'

interface SharedCreativePanelProps extends PanelProps {
  selection: ProjectCreative | null
}

export default function SharedCreativePanel({ selection, onClose }: SharedCreativePanelProps) {
  return selection && <ProjectResourceViewer selection={selection} onClose={onClose} />
}
