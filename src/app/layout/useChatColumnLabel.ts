import type { ChatState } from '../../chat/index.ts'
import { useDebouncedValue, useStore } from '../../kit/data/index.ts'
import { useApp } from '../state/useApp.ts'

/**
 * Returns the label of the conversation's column: the conversation's title, or the name of the page
 * that is displayed instead. Undefined while a panel opens, so that a screen reader announces only
 * the panel.
 */
export function useChatColumnLabel(): string | undefined {
  const { chat, panels } = useApp()
  const isPanelOpening = useStore(panels, (states) =>
    Object.values(states).some((it) => it.isOpening),
  )
  const wasPanelOpening = useDebouncedValue(isPanelOpening, FOCUS_DELAY_MS)
  const pageName = useStore(chat, getPageName)
  const threadId = useStore(chat, ({ view, threadId: id }) => (view === 'chat' ? id : null))
  const title = useStore(
    chat.threads,
    ({ threads }) => threads.find(({ id }) => id === threadId)?.title,
  )
  return isPanelOpening || wasPanelOpening ? undefined : title || pageName
}

/**
 * How long the label stays removed after a panel has opened, in milliseconds. By then, the panel
 * has the focus.
 */
const FOCUS_DELAY_MS = 200

function getPageName({
  view,
  loadingPage,
  openFolder,
  project,
  threadId,
  startView,
}: ChatState): string {
  if (loadingPage) return 'Opening…'
  if (view === 'folder') return openFolder?.folder.folder_name || 'Folder'
  if (view === 'project') return project?.project.project_name || 'Project'
  if (threadId !== null) return 'Conversation'
  return startView === 'dashboard' ? 'Dashboard' : 'New chat'
}
