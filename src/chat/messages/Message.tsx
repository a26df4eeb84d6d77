import { memo, useSyncExternalStore } from 'react'
import type { LiveAnswer } from '../engine/contract.ts'
import { parseFileIdTokens } from '../engine/fileTokens.ts'
import type { ChatMessage, FileMetadata } from '../engine/records.ts'
import { useChatStore } from '../useChat.tsx'
import { MessageActionsMenu } from './actions/MessageActionsMenu.tsx'
import { MessageBody, StreamingMessageBody } from './body/MessageBody.tsx'
import { MessageErrorBoundary } from './MessageErrorBoundary.tsx'
import { PLACES } from './places.ts'
import { FinishedWork, LiveWork } from './WorkLine.tsx'

/** One entry of the list. It renders again only when its own record changes. */
export const Message = memo(function Message({ message }: { message: ChatMessage }) {
  const chat = useChatStore()
  const Addition = PLACES.followups?.Addition
  if (message.followupEntry && Addition) return <Addition message={message} />
  if (message.role === 'system') return <p className="qv-chat-topic">{message.content}</p>
  if (message.role === 'user') return <Question message={message} />
  const live = message.isStreaming ? chat.answer(message.id) : null
  return (
    <article className="qv-chat-answer" data-qv-chat-role="assistant">
      <MessageErrorBoundary
        key={live ? 'growing' : 'finished'}
        fallbackMessage="Error rendering this message."
      >
        {live ? (
          <GrowingAnswer answer={live} insteadOf={message.content} />
        ) : (
          <FinishedAnswer message={message} />
        )}
      </MessageErrorBoundary>
    </article>
  )
})

function Question({ message }: { message: ChatMessage }) {
  const { attachments = [] } = message
  const text = questionText(message)
  return (
    <article className="qv-chat-question" data-qv-chat-role="user">
      {attachments.length > 0 && <ul className="qv-chat-files">{attachments.map(fileChip)}</ul>}
      {text && <div className="qv-chat-bubble qv-shape-bubble">{text}</div>}
    </article>
  )
}

/** The service writes marks of the attached files into the text. */
const questionText = ({ content, attachments }: ChatMessage) =>
  attachments || content.includes('#FILE_ID:') ? parseFileIdTokens(content).cleanContent : content

const fileChip = ({ name }: FileMetadata, index: number) => <li key={index}>{name}</li>

/** Reads the text while it grows, so that a piece of it renders this answer alone. */
function GrowingAnswer({ answer, insteadOf }: { answer: LiveAnswer; insteadOf: string }) {
  const received = useSyncExternalStore(answer.subscribe, answer.getText)
  const steps = useSyncExternalStore(answer.subscribe, answer.getActivity)
  return (
    <>
      <LiveWork steps={steps} />
      <StreamingMessageBody content={insteadOf || received} />
    </>
  )
}

function FinishedAnswer({ message }: { message: ChatMessage }) {
  return (
    <>
      <FinishedWork message={message} />
      <MessageBody message={message} />
      {!message.followupNotice && <MessageActionsMenu message={message} />}
    </>
  )
}
