import { flag, list, record, text, type Read } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { plansRequest } from '../plans.ts'

const readResult = record({
  success: flag,
  message: text,
  sent: list(text),
  failed: list(record({ email: text, reason: text })),
  invalid: list(text),
})
export type ShareResult = Read<typeof readResult>

const once = createIdempotentClient(plansRequest)

/**
 * Sends a plan to the addresses in a text. A retry after a lost response doesn't send the email
 * twice.
 */
export async function sharePlan(id: number, emails: string, message: string) {
  const json = { emails, ...(message && { message }) }
  const answer = await once.add(path`/api/plans/${id}/share`, {
    json,
    read: readResult,
    unreachable: 'Failed to send.',
  })
  const { sent, failed, invalid } = answer
  if (sent.length + failed.length + invalid.length === 0 && !answer.success)
    throw new Error(answer.message || 'Failed to send.')
  return answer
}
