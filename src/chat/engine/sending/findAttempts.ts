import type { SendInput } from '../contract.ts'
import type { UnconfirmedMessage } from './storedUnconfirmedMessages.ts'

/** Finds the messages that have the same content and were sent in the same conversation. */
export const findAttempts = (
  messages: readonly UnconfirmedMessage[],
  threadId: number | null,
  input: SendInput,
): UnconfirmedMessage[] =>
  messages.filter((message) => message.threadId === threadId && isSameInput(message, input))

/**
 * Whether the input repeats an earlier message. If the input has no files or no mode, these aren't
 * compared, because a page reload loses them.
 */
function isSameInput(
  message: UnconfirmedMessage,
  { text, files = [], quickAction }: SendInput,
): boolean {
  const serializeFileNamesAndSizes = (list: readonly { name: string; size: number }[]) =>
    JSON.stringify(list.map(({ name, size }) => [name, size]))
  return (
    message.text === text &&
    (!quickAction || quickAction === message.quickAction) &&
    (files.length > 0
      ? serializeFileNamesAndSizes(files) === serializeFileNamesAndSizes(message.files)
      : text.trim() !== '')
  )
}
