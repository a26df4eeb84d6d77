import { isConflictError, type CallOptions, type Client } from '../../../lib/http.ts'
import { toObjectOrEmpty, flag, list, number, object, text, type Read } from '../../../lib/read.ts'
import { createRetryIdStore, getRequestIdHeader } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { hasEditableTree, plansRequest } from '../plans.ts'
import type { PlanEntries } from '../entryRecords.ts'
import type { Plan } from '../records.ts'
import type { RequestBuilder } from './requestBuilders.ts'

/** Access to the opened plan, as it was loaded last. */
export interface PlanStore {
  getPlan: () => Promise<Plan>
  getEntries: () => Promise<PlanEntries>
  /** Reloads the plan and its entries, and returns whether that worked. */
  reload: () => Promise<boolean>
}

export interface PlanChange {
  /**
   * The kind of change and its content, such as `['move node', id, parentId]`. If the user repeats
   * the same change after a lost response, the service recognizes the retry, and applies the change
   * only once.
   */
  retryKey: readonly [kind: string, ...content: unknown[]]
  /**
   * Whether this adds something to the plan, instead of setting a value. Retries of additions are
   * recognized even if something else was added in between. But if the user sets a value to A, then
   * to B, then to A again, the last request is a new change, not a retry of the first one.
   */
  isAddition?: boolean
  buildRequest: RequestBuilder
  /** Defaults to "plans-panel-" and the id of the plan. */
  requestIdPrefix?: string
  /** Error message if the service doesn't respond to the request. */
  errorMessage: string
  /**
   * Error message if the change was rejected, because someone else has changed the plan. The plan
   * has already been reloaded when the message appears.
   */
  conflictMessage?: string
  /** Error message if someone else has changed the plan, and it couldn't be reloaded. */
  reloadErrorMessage?: string
}

/** Response to a change of a plan. Each type of request returns only some of these fields. */
const readChangeResponse = object({
  row_version: number,
  status: text,
  message: text,
  warnings: list((warning) => text(warning) || text(toObjectOrEmpty(warning)['message'])),
  ok: flag,
  error: text,
  supplies_inserted: number,
  propagation_offer: flag,
  upcoming_linked_count: number,
})
export type PlanChangeResponse = Read<typeof readChangeResponse>

export interface PlanChangeResult extends PlanChangeResponse {
  /** The id that `buildRequest` got for a new record. */
  newId: string
}

/**
 * Returns a function that sends changes of a plan one after the other. Each change is based on the
 * version that the previous one has created, and on the latest entries.
 */
export function createPlanChangeSender(store: PlanStore, request: Client = plansRequest) {
  /**
   * Version number of the plan in the last response. The loaded plan may still have an older one.
   */
  let lastResponseVersion = 0
  let lastChange: Promise<unknown> = Promise.resolve()

  function sendChange(change: PlanChange): Promise<PlanChangeResult> {
    const result = lastChange.then(() => submitChangeAndReload(change))
    lastChange = result.catch(() => {})
    return result
  }

  async function submitChangeAndReload(change: PlanChange): Promise<PlanChangeResult> {
    try {
      const { id: planId } = await store.getPlan()
      const result = await sendWithRetryId(planId, change, (requestId) =>
        submitChange(change, requestId),
      )
      lastResponseVersion = result.row_version || lastResponseVersion
      await store.reload()
      return result
    } catch (failure) {
      if (!isConflictError(failure)) throw failure
      // The plan was changed elsewhere, so the next change has to use the version of the reloaded
      // plan.
      lastResponseVersion = 0
      const isReloaded = await store.reload()
      const message = isReloaded
        ? change.conflictMessage
        : (change.reloadErrorMessage ?? change.conflictMessage)
      throw message ? new Error(message, { cause: failure }) : failure
    }
  }

  async function submitChange(change: PlanChange, requestId: string): Promise<PlanChangeResult> {
    const plan = await store.getPlan()
    const latestEntries = hasEditableTree(plan) ? await store.getEntries() : NO_ENTRIES
    // New records get the id of the request, so that a retry adds the same record.
    const newId = requestId
    const { address, ...options } = addVersionAndRequestId(
      change.buildRequest(latestEntries, newId),
      plan,
      Math.max(lastResponseVersion, plan.row_version),
      planRequestId(change.requestIdPrefix ?? `plans-panel-${plan.id}`, requestId),
    )
    const response = await request(address, {
      ...options,
      unreachable: change.errorMessage,
      read: readChangeResponse,
    })
    return { ...response, newId }
  }

  return sendChange
}

const NO_ENTRIES: PlanEntries = { items: [], view: null }

/**
 * Ids of the requests without a response. They are kept after a plan is closed, because the user may
 * reopen it and retry.
 */
const retryIds = createRetryIdStore()

/**
 * Calls `send` with a new request id. If an earlier attempt to send the same change got no response,
 * uses the id of that attempt instead.
 */
function sendWithRetryId(
  planId: number,
  { retryKey, isAddition }: PlanChange,
  send: (requestId: string) => Promise<PlanChangeResult>,
) {
  // Each slot only remembers the last id. Additions have a slot of their own, so that later changes
  // don't replace their id. Other changes of the same kind share one.
  const slot = JSON.stringify([planId, isAddition ? retryKey : retryKey[0]])
  return retryIds.send(slot, retryKey, send)
}

/** Returns the request id in the format of the service, which stores at most 100 characters. */
const planRequestId = (prefix: string, requestId: string): string =>
  `${prefix}-${requestId}`.slice(0, 100)

/**
 * Completes the request of a change. The service rejects it if `row_version` isn't the plan's latest
 * version, and never applies two requests with the same `client_request_id`.
 */
function addVersionAndRequestId(
  changeRequest: ReturnType<RequestBuilder>,
  plan: Plan,
  row_version: number,
  client_request_id: string,
): CallOptions & { address: string } {
  const planAddress = path`/api/plans/${plan.id}`
  if ('operations' in changeRequest)
    return {
      address: `${planAddress}/changes`,
      method: 'POST',
      json: {
        client_request_id,
        change_set: {
          plan_ref: { id: plan.id, version: row_version },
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
    return { address, method, json: { ...json, row_version, client_request_id } }
  // Legacy plans have no version.
  return { address, method, ...(json && { json }), headers: getRequestIdHeader(client_request_id) }
}
