import { Copy, CornerDownLeft, RotateCcw } from 'lucide-react'
import { useCopy } from '../../../kit/data/index.ts'
import { CopyButton, IconButton, Menu } from '../../../kit/ui/index.ts'
import type { ActionSubject, MessageAction, MessageControl } from './action.ts'

export const copyOptions: MessageControl = { Control: CopyOptions }

/** Its menu is gone when the text is copied, so its button says whether that worked. */
function CopyOptions(subject: ActionSubject) {
  const { said, sign, copy } = useCopy()
  return (
    <Menu
      label="Copy options"
      align="start"
      side="above"
      items={[
        {
          label: 'Copy to Clipboard',
          icon: <Copy />,
          onSelect: () => void copy(subject.message.content),
        },
        {
          label: 'Copy to Input',
          icon: <CornerDownLeft />,
          onSelect: () => writeAgain(subject),
        },
      ]}
      trigger={(trigger) => (
        <IconButton {...trigger} icon={sign ?? <Copy />} label={said ?? 'Copy options'} />
      )}
    />
  )
}

export const retry: MessageAction = {
  label: 'Retry',
  icon: <RotateCcw />,
  run: ({ message, chat, question }) =>
    chat.prefill((message.hasFailed && question()) || message.content),
}

/** Under a question. */
export const copyQuestion: MessageControl = {
  Control: ({ message }) => <CopyButton text={message.content} label="Copy message" />,
}

export const retryQuestion: MessageAction = {
  ...retry,
  label: 'Edit and resend message',
  title: 'Edit and resend',
}

function writeAgain({ message, chat }: ActionSubject) {
  chat.prefill(message.content)
}
