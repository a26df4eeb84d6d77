import { flag, list, object, text, type Read } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { plansRequest } from '../plans.ts'

const readResult = object({
  success: flag,
  message: text,
  sent: list(text),
  failed: list(object({ email: text, reason: text })),
  invalid: list(text),
})
export type ShareResult = Read<typeof readResult>

const idempotentRequest = createIdempotentClient(plansRequest)

/**
 * Sends a plan by email. `emails` is the user's input, which can contain several addresses. A retry
 * after a lost response doesn't send the email twice.
 */
export async function sharePlan(id: number, emails: string, message: string) {
  const json = { emails, ...(message && { message }) }
  const response = await idempotentRequest.create(path`/api/plans/${id}/share`, {
    json,
    read: readResult,
    unreachable: 'Failed to send.',
  })
  const { sent, failed, invalid } = response
  // If there are results for single addresses, the dialog lists them.
  const hasResults = sent.length + failed.length + invalid.length > 0
  if (!hasResults && !response.success) throw new Error(response.message || 'Failed to send.')
  return response
}
