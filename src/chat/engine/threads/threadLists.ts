import type { Conversation } from '../conversation.ts'
import type { ChatThread } from '../records.ts'

/**
 * Changes a conversation wherever it's listed: in the user's own list, and in the open folder and
 * project. The change is visible even if the lists can't be reloaded right now.
 */
export function changeThreadInAllLists(
  conversation: Conversation,
  threadId: number,
  changes: Partial<ChatThread>,
): void {
  const applyChanges = (thread: ChatThread) =>
    thread.id === threadId ? { ...thread, ...changes } : thread
  conversation.threads.change(threadId, changes)
  conversation.openedListEntry &&= applyChanges(conversation.openedListEntry)
  changeFolderAndProjectThreads(conversation, (threads) => threads.map(applyChanges))
}

export function removeThreadFromAllLists(conversation: Conversation, threadId: number): void {
  conversation.threads.remove(threadId)
  if (conversation.openedListEntry?.id === threadId) conversation.openedListEntry = null
  removeThreadFromFolderAndProject(conversation, threadId)
}

/** Removes a conversation only from the open folder and project. */
export const removeThreadFromFolderAndProject = (
  conversation: Conversation,
  threadId: number,
): void =>
  changeFolderAndProjectThreads(conversation, (threads) =>
    threads.filter(({ id }) => id !== threadId),
  )

function changeFolderAndProjectThreads(
  { getState, setState }: Conversation,
  change: (threads: readonly ChatThread[]) => ChatThread[],
): void {
  const { openFolder, project } = getState()
  setState({
    openFolder: openFolder && { ...openFolder, threads: change(openFolder.threads) },
    project: project && { ...project, threads: change(project.threads) },
  })
}
