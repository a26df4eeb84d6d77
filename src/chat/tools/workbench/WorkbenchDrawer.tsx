import { useEffect } from 'react'
import { lazyPanel, SidePanel, type SidePanelProps, PanelWorkspace } from '../../../kit/ui/index.ts'
import { useChat } from '../../useChat.tsx'

const WorkbenchPanel = lazyPanel(() => import('./WorkbenchPanel.tsx'))

/** The workbench beside a conversation that belongs to no project. */
export function WorkbenchDrawer(props: SidePanelProps) {
  const threadId = useChat((state) => state.threadId)
  // Whoever opens it goes on at its first button, which has to be there by then.
  useEffect(() => void WorkbenchPanel.load(), [])
  if (!threadId) return null
  return (
    <SidePanel {...props} takesFocus resizeLabel="Resize Workbench">
      <PanelWorkspace panel="workbench" isOpen={props.isOpen}>
        <WorkbenchPanel threadId={threadId} isOpen={props.isOpen} onClose={props.onClose} />
      </PanelWorkspace>
    </SidePanel>
  )
}
