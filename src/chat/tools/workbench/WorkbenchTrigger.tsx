import { IconButton } from '../../../kit/ui/index.ts'
import { useChatState, useChatStore } from '../../useChatState.tsx'
import { WorkbenchIcon } from './WorkbenchIcon.tsx'

/** Opens and closes the workbench of the open conversation. */
export function WorkbenchTrigger() {
  const chat = useChatStore()
  const hasConversation = useChatState(({ threadId, view }) => threadId !== null && view === 'chat')
  const isOpen = useChatState(({ sidePanel }) => sidePanel === 'workbench')
  const toggleWorkbench = () => {
    const hasProject = chat.getState().project !== null
    if (!isOpen) chat.showSidePanel('workbench')
    else chat.showSidePanel(hasProject ? 'project_context' : null)
  }
  return (
    <IconButton
      icon={<WorkbenchIcon />}
      label="Open Workbench"
      title={hasConversation ? 'Workbench' : 'Start a conversation to use Workbench'}
      aria-expanded={isOpen && hasConversation}
      disabled={!hasConversation}
      onClick={toggleWorkbench}
    />
  )
}
