import { findOpenThread } from '../findOpenThread.ts'
import type { Conversation } from '../conversation.ts'
import { showThreadProject } from '../threads/projects.ts'
import { parseNumericId } from '../../../lib/read.ts'
import type { ChatThread } from '../records.ts'
import { showTitleAboveMessages } from './title.ts'

export async function showThreadTitleAndProject(
  conversation: Conversation,
  threadId: number,
): Promise<void> {
  const isSameVisit = conversation.createVisitCheck()
  const thread = await findOrLoadThread(conversation, threadId)
  if (!isSameVisit()) return
  // Add the title now, because the messages may already be displayed without it.
  showTitleAboveMessages(conversation, thread)
  await showThreadProject(conversation, parseNumericId(thread?.project_id), isSameVisit)
}

async function findOrLoadThread(conversation: Conversation, threadId: number) {
  const { threads } = conversation
  const isRequestedThread = ({ id }: ChatThread) => id === threadId
  return (
    findOpenThread(conversation) ??
    (await threads.whenLoaded()).find(isRequestedThread) ??
    // The list may have been requested before this conversation existed.
    (await threads.load()).find(isRequestedThread)
  )
}
