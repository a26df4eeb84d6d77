import { Copy, CornerDownLeft, RotateCcw } from 'lucide-react'
import { CopyButton } from '../../../kit/ui/index.ts'
import type { ActionSubject, MessageAction, MessageControl } from './action.ts'

export const copy: MessageAction = {
  label: 'Copy to Clipboard',
  icon: <Copy />,
  run: ({ message }) => void copyTextToClipboard(message.content),
}

export const copyToInput: MessageAction = {
  label: 'Copy to Input',
  icon: <CornerDownLeft />,
  run: writeAgain,
}

export const retry: MessageAction = { label: 'Retry', icon: <RotateCcw />, run: writeAgain }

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

async function copyTextToClipboard(text: string): Promise<void> {
  try {
    await navigator.clipboard.writeText(text)
  } catch (error) {
    console.warn('Clipboard copy failed', error)
  }
}
