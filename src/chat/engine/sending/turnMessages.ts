import type { Conversation } from '../conversation.ts'
import { localMessage } from '../localMessage.ts'
import type { ChatMessage } from '../records.ts'
import type { Turn } from './turn.ts'

interface MessageInput {
  text: string
  files?: readonly { name: string }[]
}

/** The text of the user's message bubble. Without text, it lists the files. */
export function getUserMessageDisplayText({ text, files = [] }: MessageInput): string {
  if (text || files.length === 0) return text
  const names = files.map(({ name }) => name).join(', ')
  return files.length === 1 ? `Uploaded file: ${names}` : `Uploaded ${files.length} files: ${names}`
}

/** Creates the messages for the question and for the answer, which is still empty. */
export function createQuestionAndAnswerMessages(
  turn: Turn,
  isWaitingForPeople: boolean,
): [ChatMessage, ChatMessage] {
  const { input, requestId } = turn
  const now = Date.now()
  const common = { clientRequestId: requestId, locallySubmittedAt: now }
  const attachments = input.files?.map((file) => ({
    name: file.name,
    type: file.type,
    size: file.size,
    ...(file.type.startsWith('image/') && { previewUrl: URL.createObjectURL(file) }),
  }))
  return [
    {
      ...localMessage('user', getUserMessageDisplayText(input), turn.messageId),
      ...common,
      ...(attachments?.length && { attachments }),
    },
    {
      ...localMessage('assistant', '', turn.answerId),
      ...common,
      isStreaming: true,
      thinkStartedAt: now,
      awaitingParticipation: isWaitingForPeople,
    },
  ]
}

/** Replaces the received part of an answer with the version stored by the service. */
export function replaceReceivedAnswerWithStored(
  { getState, changeMessage, removeMessage }: Conversation,
  turn: Turn,
  stored: ChatMessage,
): void {
  const { messages } = getState()
  // Do nothing if the user has left the conversation and returned, because the list then already
  // contains the stored answer.
  if (!messages.some(({ id }) => id === turn.answerId)) return
  const { storedId } = stored
  // Background updates may have added the stored answer as a second message.
  const duplicate = messages.find((message) => storedId && message.storedId === storedId)
  if (duplicate && duplicate.id !== turn.answerId) removeMessage(duplicate.id)
  changeMessage(turn.answerId, (answer) => mergeStoredIntoShownMessage(answer, stored))
}

/**
 * Merges a displayed message with the version that the service has stored. Details that only the
 * displayed message contains are kept.
 */
export function mergeStoredIntoShownMessage(shown: ChatMessage, stored: ChatMessage): ChatMessage {
  const definedFields = Object.entries(stored).filter(([, value]) => value !== undefined)
  const toolMeta = stored.toolMeta ? { ...shown.toolMeta, ...stored.toolMeta } : shown.toolMeta
  // Keep displaying attachments that didn't reach the service, because the stored message doesn't
  // include them.
  const lostFiles = shown.attachments?.filter(({ isLost }) => isLost) ?? []
  return {
    ...shown,
    ...Object.fromEntries(definedFields),
    ...(stored.attachments && { attachments: [...stored.attachments, ...lostFiles] }),
    id: shown.id,
    toolMeta,
    hasFailed: false,
  }
}
