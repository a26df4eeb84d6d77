import { useSession } from '../../../kit/data/index.ts'
import { personaName } from '../../../lib/session.ts'
import type { ChatMessage } from '../../engine/records.ts'
import { MessageErrorBoundary } from '../answer/MessageErrorBoundary.tsx'
import { MessageBody } from '../body/MessageBody.tsx'
import { getAnswerTextForCopy } from '../body/text/answerContent.ts'
import { MessageListItem } from '../MessageListItem.tsx'

/**
 * A message that is only rendered while the user copies the whole conversation. Answers are
 * rendered without their buttons and cards, because the cards would load videos.
 */
export function MessageForCopying({ message }: { message: ChatMessage }) {
  const persona = useSession(personaName)
  if (message.role !== 'assistant' || message.isStreaming)
    return <MessageListItem message={message} avatarUrl={null} />
  const textMessage = {
    ...message,
    content: getAnswerTextForCopy(message.content),
    toolMeta: undefined,
  }
  return (
    <MessageErrorBoundary>
      <b>{persona}</b>
      <MessageBody message={textMessage} />
    </MessageErrorBoundary>
  )
}
