import { session } from '../../../lib/session.ts'
import { parseServiceTime } from '../../../lib/time.ts'
import type { ChatMessage } from '../records.ts'
import { displayText, withStored } from '../sending/bubbles.ts'
import { APOLOGY } from '../sending/failure.ts'
import type { UnsentMessage } from '../sending/unsent.ts'

/**
 * Keeps the IDs of messages that were sent from this device, so that React doesn't remount them.
 */
export function keepLocalIds(
  messages: ChatMessage[],
  shown: readonly ChatMessage[],
): ChatMessage[] {
  const turnOf = ({ role, clientRequestId }: ChatMessage) => `${role}:${clientRequestId}`
  const sent = new Map(
    shown.flatMap((message) => (message.locallySubmittedAt ? [[turnOf(message), message]] : [])),
  )
  return messages.map((message) => {
    const known = sent.get(turnOf(message))
    if (!known) return message
    sent.delete(turnOf(message))
    return withStored(known, message)
  })
}

/** Keeps messages that the service doesn't store, such as a stopped answer. */
export function keepUnsaved(
  stored: readonly ChatMessage[],
  shown: readonly ChatMessage[],
): ChatMessage[] {
  const messages = [...stored]
  let index = 0
  for (const message of shown) {
    const known = messages.findIndex(({ id }) => id === message.id)
    if (known >= 0) {
      // The question may be followed by an answer that wasn't displayed before.
      const { role, clientRequestId } = messages[known + 1] ?? {}
      const isAnswered =
        role === 'assistant' && clientRequestId && clientRequestId === message.clientRequestId
      index = known + (isAnswered ? 2 : 1)
    } else if (message.locallySubmittedAt && !message.storedId) messages.splice(index++, 0, message)
  }
  return messages
}

/**
 * Inserts unsent messages where they were sent, each with its status. The service reports on the
 * requests in `atWork` itself, so they don't get one.
 */
export function addUnsent(
  messages: readonly ChatMessage[],
  unsent: readonly UnsentMessage[],
  underWay: ReadonlySet<string>,
  atWork: ReadonlySet<string> = new Set(),
): ChatMessage[] {
  const all = [...messages]
  for (const entry of unsent) {
    const { requestId } = entry
    const find = (role: ChatMessage['role']) =>
      all.findIndex((message) => message.role === role && message.clientRequestId === requestId)
    if (find('user') < 0) all.splice(placeOf(all, entry), 0, questionOf(entry))
    if (atWork.has(requestId)) continue
    const answer = answerTo(entry, underWay.has(requestId))
    const index = find('assistant')
    if (index < 0) all.splice(find('user') + 1, 0, answer)
    else if (all[index]?.isStreaming) all[index] = answer
  }
  return all
}

/**
 * Finds the position of an unsent message. Stored messages below those that were above it are
 * newer, even if this device's clock is wrong.
 */
function placeOf(messages: readonly ChatMessage[], { above, sentAt }: UnsentMessage): number {
  const last = messages.findLastIndex(({ storedId, clientRequestId }) =>
    above?.some((id) => id === storedId || id === clientRequestId),
  )
  const isSure = last >= 0 || above?.length === 0
  const isLater = ({ role, storedId, created_at }: ChatMessage, index: number) =>
    index > last &&
    role !== 'system' &&
    ((isSure && storedId !== null) || Number(parseServiceTime(created_at)) > Date.parse(sentAt))
  const index = messages.findIndex(isLater)
  return index < 0 ? messages.length : index
}

const questionOf = (entry: UnsentMessage): ChatMessage => ({
  id: `${entry.requestId}:user`,
  storedId: null,
  role: 'user',
  content: displayText(entry),
  created_at: entry.sentAt,
  clientRequestId: entry.requestId,
  authorId: session().user?.id ?? null,
  attachments: entry.files.length > 0 ? entry.files : undefined,
})

const answerTo = (entry: UnsentMessage, isUnderWay: boolean): ChatMessage => ({
  id: `${entry.requestId}:assistant`,
  storedId: null,
  role: 'assistant',
  content: isUnderWay ? '' : (entry.apology ?? APOLOGY),
  created_at: entry.sentAt,
  clientRequestId: entry.requestId,
  ...(isUnderWay ? { isStreaming: true } : { hasFailed: true, isLost: entry.isSpent === true }),
})
