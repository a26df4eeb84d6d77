import { createOnce } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { plansRequest } from '../plans.ts'

export interface ShareResult {
  sent: string[]
  failed: { email: string; reason: string }[]
  invalid: string[]
}

interface ShareAnswer extends Partial<ShareResult> {
  success?: boolean
  message?: string
}

const once = createOnce(plansRequest)

/** Mails a plan to the addresses of a text; a mail whose answer was lost isn't sent again. */
export async function sharePlan(id: number, emails: string, message: string): Promise<ShareResult> {
  const json = { emails, ...(message && { message }) }
  const answer = await once<ShareAnswer>(path`/api/plans/${id}/share`, {
    json,
    unreachable: 'Failed to send.',
  })
  const { sent = [], failed = [], invalid = [] } = answer
  if (sent.length + failed.length + invalid.length === 0 && !answer.success)
    throw new Error(answer.message || 'Failed to send.')
  return { sent, failed, invalid }
}
