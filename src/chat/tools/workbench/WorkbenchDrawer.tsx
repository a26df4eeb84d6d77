import { useEffect } from 'react'
import { lazyPanel, SidePanel, type SidePanelProps, PanelWorkspace } from '../../../kit/ui/index.ts'
import { useChatState } from '../../useChatState.tsx'

const WorkbenchPanel = lazyPanel(() => import('./WorkbenchPanel.tsx'))

/** The workbench next to a conversation that doesn't belong to a project. */
export function WorkbenchDrawer(props: SidePanelProps) {
  const threadId = useChatState((state) => state.threadId)
  // Load the panel before the user opens it. Opening it moves the focus to its first button, which
  // has to exist already.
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
