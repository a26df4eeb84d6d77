import { toTextOrEmpty, type Fields } from '../../../lib/read.ts'
import type { ChatMessage, FollowupDisplay } from '../records.ts'

/**
 * If the user sends a follow-up during an answer, the service rewrites the answer. Attaches the new
 * text to the message that it replaces.
 */
export function attachFollowupDisplay(
  messages: readonly ChatMessage[],
  event: Fields,
): readonly ChatMessage[] {
  const display = readRewrittenAnswer(event)
  if (!display) return messages
  const answers = messages.filter(
    ({ role, clientRequestId }) => role === 'assistant' && clientRequestId === display.run_id,
  )
  const isRewrittenAnswer = ({ storedId }: ChatMessage) => String(storedId) === display.assistant_id
  const target = answers.find(isRewrittenAnswer) ?? answers.at(-1)
  return messages.map((message) =>
    message === target ? { ...message, followupDisplay: display } : message,
  )
}

function readRewrittenAnswer({
  run_id,
  item_ids,
  response,
  assistant_id,
}: Fields): FollowupDisplay | null {
  if (!toTextOrEmpty(response).trim() || !Array.isArray(item_ids)) return null
  return {
    run_id: toTextOrEmpty(run_id),
    item_ids: item_ids as (number | string)[],
    response: toTextOrEmpty(response),
    assistant_id: toTextOrEmpty(assistant_id),
  }
}
