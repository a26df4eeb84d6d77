import { isRequestOutcomeUnknown } from '../../lib/retryIds.ts'
import { request, type FinanceApproval } from './finance.ts'

/**
 * Request ids of approvals that the service hasn't confirmed yet, by proposal. A retry reuses the
 * id. `createRetryIdStore` can't create these ids, because they have to contain the time.
 */
const unconfirmedRequests = new Map<string, string>()

/**
 * Approves a change that the assistant has proposed. A retry after a lost response reuses the
 * request id, so that the approval is only processed once.
 */
export async function approveFinanceProposal({ pending_uuid, thread_id }: FinanceApproval) {
  const client_request_id =
    unconfirmedRequests.get(pending_uuid) ?? `finance-panel-${pending_uuid}-${Date.now()}`
  unconfirmedRequests.set(pending_uuid, client_request_id)
  try {
    const { message } = await request('/api/finance/attention/approve', {
      method: 'POST',
      json: { pending_uuid, thread_id, client_request_id },
      fallbackMessage: 'Approval could not be processed.',
    })
    unconfirmedRequests.delete(pending_uuid)
    return typeof message === 'string' && message
      ? message
      : 'The frozen finance approval was processed.'
  } catch (failure) {
    if (!isRequestOutcomeUnknown(failure)) unconfirmedRequests.delete(pending_uuid)
    throw failure
  }
}
