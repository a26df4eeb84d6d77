import type { CallOptions } from '../../../lib/http.ts'
import { getRequestIdHeader } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { hasEditableTree } from '../plans.ts'
import type { Plan } from '../records.ts'
import type { RequestBuilder } from './requestBuilders.ts'

interface RequestDetails {
  plan: Plan
  /** The latest version of the plan. The service rejects requests that are based on another one. */
  version: number
  /** From `planRequestId`. The service never applies two requests with the same id. */
  requestId: string
}

/** Adds to the request of a change what all changes of a plan have in common. */
export function completePlanRequest(
  changeRequest: ReturnType<RequestBuilder>,
  { plan, version, requestId: client_request_id }: RequestDetails,
): CallOptions & { address: string } {
  const planAddress = path`/api/plans/${plan.id}`

  if ('operations' in changeRequest)
    return {
      address: `${planAddress}/changes`,
      method: 'POST',
      json: {
        client_request_id,
        change_set: {
          plan_ref: { id: plan.id, version },
          artifact_refs: [],
          operations: changeRequest.operations,
          requested_outcomes: changeRequest.outcomes ?? [],
          requires_confirmation: false,
        },
      },
    }

  const { method, json } = changeRequest
  const address = planAddress + changeRequest.path
  if (hasEditableTree(plan))
    return { address, method, json: { ...json, row_version: version, client_request_id } }
  // Legacy plans have no version.
  return { address, method, ...(json && { json }), headers: getRequestIdHeader(client_request_id) }
}

/** Returns the request id in the format of the service, which stores at most 100 characters. */
export const planRequestId = (prefix: string, uuid: string): string =>
  `${prefix}-${uuid}`.slice(0, 100)
