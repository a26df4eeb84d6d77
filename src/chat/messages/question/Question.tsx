/*
 * Renders a message with role `user`: its attachments, its text in a bubble, and a footer with the
 * time and actions. Whether the conversation is shared comes from the chat state and the thread
 * list, and decides together with the message's author whether a sender is displayed. The sending
 * state of the chat decides which attachments are marked as uploading.
 */
import { useStore } from '../../../kit/data/index.ts'
import { session } from '../../../lib/session.ts'
import { formatDate, parseServiceTime } from '../../../lib/time.ts'
import type { ChatState } from '../../engine/contract.ts'
import type { ChatMessage } from '../../engine/records.ts'
import { useChat, useChatStore } from '../../useChat.tsx'
import { ActionButtons, useActionContext } from '../actions/ActionButtons.tsx'
import { MESSAGE_ACTIONS } from '../actions/registry.ts'
import { MessageAttachmentCard } from './MessageAttachmentCard.tsx'
import { getSenderAndText } from './readQuestion.ts'
import './question.css'

/** A message from the user or, in a shared conversation, from someone else. */
export function Question({ message }: { message: ChatMessage }) {
  const { attachments = [], created_at: time } = message
  // The sender is null in a private conversation without an author name, and the label then falls
  // back to "You". The text can be empty after file references are removed, and then no bubble is
  // rendered.
  const { sender, text } = getSenderAndText(message, {
    isShared: useIsSharedConversation(),
    user: session().user,
  })
  // This applies to the whole message. Below, it is combined with a missing file ID, so a file
  // that already has an ID isn't displayed as uploading.
  const isPending = useChat((state) => isBeingSent(state, message))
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
      {time && <QuestionFooter message={message} />}
    </article>
  )
}

/** Displays when a message was sent, and the actions for it. */
function QuestionFooter({ message }: { message: ChatMessage }) {
  const context = useActionContext(message)
  // If this yields no date, only the time is left out, and the action buttons still appear.
  const date = parseServiceTime(message.created_at)
  return (
    <div className="qv-chat-notes">
      {date && (
        <time dateTime={date.toISOString()} title={formatDate(date, FULL)}>
          {formatDate(date, SHORT)}
        </time>
      )}
      <ActionButtons actions={MESSAGE_ACTIONS.question} context={context} />
    </div>
  )
}

const FULL = { dateStyle: 'full', timeStyle: 'medium' } as const
const SHORT = { month: 'short', day: 'numeric', hour: 'numeric', minute: '2-digit' } as const

/** Whether other people take part in the conversation, or it belongs to a project. */
function useIsSharedConversation(): boolean {
  // Two sources are combined: the project in the chat state, and the entry for this thread in the
  // list. A thread that isn't in the list counts as not shared there, so the project alone
  // decides.
  const { threads } = useChatStore()
  const threadId = useChat((state) => state.threadId)
  const isInProject = useChat((state) => state.project !== null)
  const isShared = useStore(threads, (state) => {
    const thread = state.threads.find(({ id }) => id === threadId)
    return Boolean(thread?.has_collaborators || thread?.project_id)
  })
  // Both values are read before they are combined, because React hooks must run in the same order
  // on each render. A hook called after `||` would be skipped whenever the first value is true.
  return isInProject || isShared
}

/**
 * Whether the message is still being sent. The first progress step shows that the service has
 * received it with its files.
 */
function isBeingSent({ isSending, activity, messages }: ChatState, { id }: ChatMessage): boolean {
  // Only the last user message can be pending. If the user messages have the IDs 1 and 3, the one
  // with ID 1 stays unmarked while 3 is being sent.
  return isSending && !activity && messages.findLast(({ role }) => role === 'user')?.id === id
}
