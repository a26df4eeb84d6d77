import type { StartView, ThreadDestination } from './contract.ts'
import type { Conversation } from './conversation.ts'
import { loadHistory } from './history/history.ts'
import type { ChatThread } from './records.ts'
import { returnUndeliveredToComposer } from './sending/returnUndeliveredToComposer.ts'

/** Opens a stored conversation. Returns "gone" if it was deleted or is no longer shared. */
export async function openConversation(
  conversation: Conversation,
  threadId: number,
): Promise<'gone' | null> {
  const { ports, getState, setState } = conversation
  // Close the side panel on narrow screens, where it covers the messages.
  if (ports.isNarrow()) setState({ sidePanel: null })
  if (getState().threadId === threadId) {
    conversation.showChat()
    // Don't replace the messages while one of them is being answered.
    if (getState().isSending) return null
  } else switchToThread(conversation, threadId)
  return loadHistory(conversation, threadId)
}

/**
 * Leaves the current conversation or page. If the new conversation belongs to the loaded project,
 * the project stays visible.
 */
function switchToThread(conversation: Conversation, threadId: number): void {
  // Read these first, because closing the current page resets the lists and the panel.
  const listEntry = findThreadInLoadedLists(conversation, threadId)
  const wasProjectVisible = isProjectVisible(conversation)

  conversation.showChat()
  conversation.switchTo(threadId)
  conversation.openedListEntry = listEntry
  const { project } = conversation.getState()
  const belongsToLoadedProject = project?.project.id === listEntry?.project_id
  if (!belongsToLoadedProject) conversation.setState({ project: null })
  else if (wasProjectVisible) conversation.setState({ sidePanel: 'project_context' })
}

/** Whether the project is displayed next to the conversation, or will be after leaving its page. */
function isProjectVisible({ getState, ports }: Conversation): boolean {
  const { sidePanel, view } = getState()
  return sidePanel === 'project_context' || (view === 'project' && !ports.isNarrow())
}

/**
 * Finds a conversation in the user's own list, or in the folder or project from which it's opened.
 */
function findThreadInLoadedLists(
  { getState, threads }: Conversation,
  threadId: number,
): ChatThread | null {
  const { openFolder, project } = getState()
  const matchesThreadId = ({ id }: ChatThread) => id === threadId
  const ownThread =
    threads.getState().threads.find(matchesThreadId) ?? openFolder?.threads.find(matchesThreadId)
  const projectThread = ownThread ? undefined : project?.threads.find(matchesThreadId)
  if (project && projectThread) return { ...projectThread, project_id: project.project.id }
  return ownThread ?? null
}

export function startNewConversation(
  conversation: Conversation,
  startView: StartView = 'dashboard',
  newThreadDestination: ThreadDestination = {},
): void {
  conversation.switchTo(null)
  const newConversationCount = conversation.getState().newConversationCount + 1
  conversation.showChat({ startView, newThreadDestination, project: null, newConversationCount })
  returnUndeliveredToComposer(conversation, null)
}
