import type { FollowupEntry } from '../../engine/records.ts'

const MAX_REQUEST_LENGTH = 6000

/**
 * Returns the text of a new request that continues the original one with a follow-up that was sent
 * too late.
 */
export function getContinuationPrompt({
  item,
  originalRequest: request = '',
}: FollowupEntry): string {
  const isQuoted = request !== '' && request.length <= MAX_REQUEST_LENGTH
  const which = isQuoted ? 'my unfinished request' : 'my unfinished request in this conversation'
  return [
    `Continue ${which} using the added detail. First inspect the saved result of the original request, and apply the detail to that result where appropriate. Do not recreate completed work, and do not treat the addition as approval for a separate search. Continue the original task, and ask me before any newly proposed paid graphics.`,
    ...(isQuoted ? [`Original request:\n${request}`] : []),
    `Added detail:\n${item.text}`,
  ].join('\n\n')
}
