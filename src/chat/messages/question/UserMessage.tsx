/*
 * Displays what a participant wrote, with attached files above the text and a footer below it if
 * the message has a time. The component first finds out whether the conversation is shared,
 * because this affects both the displayed sender and whether a name in capitals is cut from the
 * text. It also follows the sending state, so that attachments without an ID appear as uploading
 * until the first progress step arrives.
 */
import { useStore } from '../../../kit/data/index.ts'
import { getSession } from '../../../lib/session.ts'
import { formatDateWithOptions, parseTimeFromService } from '../../../lib/time.ts'
import type { ChatState } from '../../engine/contract.ts'
import type { ChatMessage } from '../../engine/records.ts'
import { useChatState, useChatStore } from '../../useChatState.tsx'
import { MessageActionButtons, useMessageActionContext } from '../actions/MessageActionButtons.tsx'
import { MESSAGE_ACTIONS } from '../actions/registry.ts'
import { MessageAttachmentCard } from './MessageAttachmentCard.tsx'
import { getSenderAndText } from './readQuestion.ts'
import './question.css'

/** A message from the user or, in a shared conversation, from someone else. */
export function UserMessage({ message }: { message: ChatMessage }) {
  // Attachments default to an empty list, so a message without files renders no list element. An
  // empty time hides the whole footer, including its action buttons.
  const { attachments = [], created_at: time } = message
  const isShared = useIsSharedConversation()
  // The session's user is needed to recognize the user's own messages in a shared conversation,
  // where the name comes from the session if the message has no author name.
  const { sender, text } = getSenderAndText(message, {
    isShared,
    user: getSession().user,
  })
  // The selector needs the message as well as the state, because the state says only that
  // something is being sent, not which message.
  const isPending = useChatState((state) => isMessageBeingSent(state, message))
  return (
    <article aria-label={sender ?? 'You'} className="qv-chat-question">
      <div className="qv-chat-said" data-qv-chat-role="user">
        {attachments.length > 0 && (
          <ul className="qv-chat-files">
            {attachments.map((file, index) => (
              <MessageAttachmentCard
                key={index}
                file={file}
                isUploading={isPending && file.id === undefined}
              />
            ))}
          </ul>
        )}
        {text && (
          <div className="qv-chat-bubble qv-shape-bubble">
            {sender && <b>{sender}: </b>}
            {text}
          </div>
        )}
      </div>
      {time && <UserMessageFooter message={message} />}
    </article>
  )
}

/** Displays when a message was sent, and the actions for it. */
function UserMessageFooter({ message }: { message: ChatMessage }) {
  const context = useMessageActionContext(message)
  // The result can be empty, so the `time` element depends on it. The buttons don't.
  const date = parseTimeFromService(message.created_at)
  return (
    <div className="qv-chat-notes">
      {date && (
        <time dateTime={date.toISOString()} title={formatDateWithOptions(date, FULL)}>
          {formatDateWithOptions(date, SHORT)}
        </time>
      )}
      <MessageActionButtons actions={MESSAGE_ACTIONS.question} context={context} />
    </div>
  )
}

/**
 * The full format is for the tooltip, and the short one for the visible text, which leaves out the
 * year.
 */
const FULL = { dateStyle: 'full', timeStyle: 'medium' } as const
const SHORT = { month: 'short', day: 'numeric', hour: 'numeric', minute: '2-digit' } as const

/** Whether other people take part in the conversation, or it belongs to a project. */
function useIsSharedConversation(): boolean {
  const { threads } = useChatStore()
  const threadId = useChatState((state) => state.threadId)
  const isInProject = useChatState((state) => state.project !== null)
  const isShared = useStore(threads, (state) => {
    // A thread with a `project_id` but no collaborators is enough to count as shared. While no
    // thread matches the ID, the result is false rather than undefined.
    const thread = state.threads.find(({ id }) => id === threadId)
    return Boolean(thread?.has_collaborators || thread?.project_id)
  })
  // Keep the hooks above this line instead of moving them into the expression: React requires the
  // same hook calls on each render, and `||` would skip the second one.
  return isInProject || isShared
}

/**
 * Whether the message is still being sent. The first progress step shows that the service has
 * received it with its files.
 */
function isMessageBeingSent(
  { isSending, activity, messages }: ChatState,
  { id }: ChatMessage,
): boolean {
  // Once there is any activity, the message no longer counts as being sent, although `isSending`
  // can still be true.
  if (!isSending || activity) return false
  // Searches from the end, so answers after the question are passed over and earlier questions
  // never match.
  const latestQuestion = messages.findLast(({ role }) => role === 'user')
  return latestQuestion?.id === id
}
