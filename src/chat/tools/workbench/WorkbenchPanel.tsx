import { PanelFrame } from '../../../kit/ui/index.ts'
import { WorkbenchContent } from './WorkbenchContent.ts'
import { WorkbenchIcon } from './WorkbenchIcon.tsx'

interface WorkbenchPanelProps {
  threadId: number
  isOpen: boolean
  onClose: () => void
}

const WorkbenchPanel = ({ threadId, isOpen, onClose }: WorkbenchPanelProps) => (
  <PanelFrame
    isOpen
    icon={<WorkbenchIcon />}
    title="Workbench"
    onClose={onClose}
    closeLabel="Close Workbench"
    closeTitle="Close Workbench"
  >
    <WorkbenchContent threadId={threadId} isActive={isOpen} />
  </PanelFrame>
)
export default WorkbenchPanel
