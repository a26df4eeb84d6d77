/*
 * Checks PayPal permissions by having the server refresh finance data and judging which reads
 * succeeded. The request and the evaluation are separate functions, so the evaluation can be
 * tested without a server. A failed request rejects instead of producing a notice.
 */
import type { StatusNotice } from '../../kit/panels/index.ts'
import { createHttpClient } from '../../lib/http.ts'
import { list, object, text, type Read } from '../../lib/read.ts'

const readResult = object({ provider: text, intent: text, status: text })

type ReadResult = Read<typeof readResult>

const request = createHttpClient({
  errorMessageSources: ['error', 'message'],
  fallbackMessage: 'PayPal permissions could not be checked',
  // Only an explicit `false` is a failure; a response without the flag is accepted.
  isSuccess: ({ success }) => success !== false,
})

/** Finds out which PayPal permissions work by reading the data that requires them. */
export async function checkPayPalPermissions(): Promise<StatusNotice> {
  const { refresh_results: results } = await request('/api/finance/attention/refresh', {
    method: 'POST',
    json: {},
    read: object({ refresh_results: list(readResult) }),
  })
  return summarizePayPalPermissionCheck(results)
}

/**
 * For each PayPal permission, the requests that need it. If all of them succeed, the permission is
 * confirmed.
 */
const PAYPAL_PERMISSIONS = {
  Invoicing: ['finance.invoice.overdue.list', 'finance.invoice.due_soon.list'],
  'Transaction Search': ['finance.payment.search', 'finance.failed_payments.list'],
}

export function summarizePayPalPermissionCheck(results: readonly ReadResult[]): StatusNotice {
  // A partial result counts, because some data could be read. Results of other providers are
  // dropped, since they can contain the same intents.
  const succeededIntents = new Set(
    results
      .filter(({ provider }) => provider === 'paypal')
      .filter(({ status }) => status === 'succeeded' || status === 'partial')
      .map(({ intent }) => intent),
  )
  // An intent without any result counts as failed, so an empty list reports both permissions as
  // missing.
  const missing = Object.entries(PAYPAL_PERMISSIONS)
    .filter(([, intents]) => !intents.every((intent) => succeededIntents.has(intent)))
    .map(([name]) => name)
  if (missing.length === 0)
    return {
      kind: 'success',
      text: 'PayPal permissions confirmed — Invoicing and Transaction Search both responded.',
    }
  return {
    kind: 'error',
    text: `${missing.join(' and ')} did not respond yet. Open Finance Desk for PayPal's exact reason and next step.`,
  }
}
