import { Copy, CornerDownLeft, RotateCcw } from 'lucide-react'
import { useCopyToClipboard } from '../../../kit/data/index.ts'
import { CopyButton, IconButton, Menu } from '../../../kit/ui/index.ts'
import type { SendInput } from '../../engine/contract.ts'
import type { ChatMessage } from '../../engine/records.ts'
import { convertNoticeHtmlToText } from '../body/notice/convertNoticeHtmlToText.ts'
import { getAnswerHtml, getAnswerTextForCopy } from '../body/text/answerContent.ts'
import { getTextWithoutFileTokens, getTextToResend } from '../question/readQuestion.ts'
import type { ActionContext, MessageAction, MessageControl } from './action.ts'

export const copyOptions: MessageControl = { Control: CopyMessageMenu }

/**
 * Menu to copy an answer. It closes before the text is copied, so its button shows whether copying
 * has worked.
 */
function CopyMessageMenu(context: ActionContext) {
  const { result, resultIcon, copy } = useCopyToClipboard()
  return (
    <Menu
      label="Copy options"
      align="start"
      side="above"
      items={[
        {
          label: 'Copy to Clipboard',
          icon: <Copy />,
          onSelect: () => void copy(...getCopyTextAndHtml(context.message)),
        },
        {
          label: 'Copy to Input',
          icon: <CornerDownLeft />,
          onSelect: () => copyMessageToComposer(context),
        },
      ]}
      trigger={(trigger) => (
        <IconButton {...trigger} icon={resultIcon ?? <Copy />} label={result ?? 'Copy options'} />
      )}
    />
  )
}

/** Returns what is copied from an answer: its text, and its HTML for emails and documents. */
const getCopyTextAndHtml = ({
  content,
  renderMode,
}: ChatMessage): [words: string, markup?: Promise<string>] =>
  renderMode === 'system_notification_html'
    ? [convertNoticeHtmlToText(content)]
    : [getAnswerTextForCopy(content), getAnswerHtml(content)]

export const retry: MessageAction = {
  label: 'Retry',
  icon: <RotateCcw />,
  isOffered: (context) => getRetryInput(context) !== null,
  run(context) {
    const input = getRetryInput(context)
    if (input) context.chat.prefillUserInput(input)
  },
}

/**
 * Returns what "Retry" inserts into the composer: the user's message that belongs to the answer. If
 * it wasn't delivered, this includes its files.
 */
function getRetryInput({ message, chat }: ActionContext): SendInput | null {
  const question =
    message.role === 'user' ? message : findQuestionOfAnswer(message, chat.getState().messages)
  // If no question is found, insert the message's own text. Don't do this for an answer from the
  // realtime channel: it has a question, but isn't linked to it until the history is reloaded.
  const ownText = message.isFromRealtime ? '' : message.content
  const text = question ? getTextToResend(question) : ownText
  return chat.getFailedInput(message.clientRequestId ?? '') ?? (text.trim() ? { text } : null)
}

/**
 * Finds the question of an answer by its request ID, because other people may have written in
 * between. Older messages have no request ID, so the message right above the answer is used.
 */
function findQuestionOfAnswer(message: ChatMessage, messages: readonly ChatMessage[]) {
  // A result that was created in the background is a separate message without its own request ID.
  // Look for the question of the answer that announced this result.
  const isBackgroundResult = message.operationId && !message.clientRequestId
  const hasSameOperationId = (other: ChatMessage) => other.operationId === message.operationId
  const { id, clientRequestId } =
    (isBackgroundResult && messages.find(hasSameOperationId)) || message
  const isQuestionOfRequest = (other: ChatMessage) =>
    other.role === 'user' && other.clientRequestId === clientRequestId
  if (clientRequestId) return messages.find(isQuestionOfRequest)
  return messages.find(
    (other, index) => isQuestionOfRequest(other) && messages[index + 1]?.id === id,
  )
}

/** Button below the user's message that copies its text. */
export const copyQuestion: MessageControl = {
  Control: ({ message }) => {
    const text = getTextWithoutFileTokens(message)
    return text && <CopyButton text={text} label="Copy message" />
  },
}

export const retryQuestion: MessageAction = {
  ...retry,
  label: 'Edit and resend message',
  title: 'Edit and resend',
}

function copyMessageToComposer({ message, chat }: ActionContext) {
  chat.prefillUserInput({ text: message.content })
}
