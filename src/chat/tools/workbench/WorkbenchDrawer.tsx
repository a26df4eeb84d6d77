import { PanelWorkspace } from '../../../kit/context/index.ts'
import { PanelFrame, SidePanel, type SidePanelProps } from '../../../kit/ui/index.ts'
import { useChat } from '../../useChat.tsx'
import { WorkbenchContent } from './WorkbenchContent.ts'
import { WorkbenchIcon } from './WorkbenchIcon.tsx'

/** The workbench beside a conversation that belongs to no project. */
export function WorkbenchDrawer(place: SidePanelProps) {
  const threadId = useChat((state) => state.threadId)
  if (!threadId) return null
  return (
    <SidePanel {...place} takesFocus resizeLabel="Resize Workbench">
      <PanelWorkspace panel="workbench" isOpen={place.isOpen}>
        <PanelFrame
          isOpen
          icon={<WorkbenchIcon />}
          title="Workbench"
          onClose={place.onClose}
          closeLabel="Close Workbench"
          closeTitle="Close Workbench"
        >
          <WorkbenchContent threadId={threadId} isActive={place.isOpen} />
        </PanelFrame>
      </PanelWorkspace>
    </SidePanel>
  )
}
