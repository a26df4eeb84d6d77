import type { Client } from '../../../lib/http.ts'
import { isConflictError } from '../../../lib/http.ts'
import { toObjectOrEmpty, flag, list, number, object, text, type Read } from '../../../lib/read.ts'
import { createRetryIdStore, getRequestIdHeader } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { plansRequest } from '../plans.ts'
import type { Plan, PlanEntries } from '../records.ts'
import type { RequestBuilder } from './requestBuilders.ts'

export interface PlanStore {
  /** `plan` and `entries` return the latest data that was loaded. */
  plan: () => Promise<Plan>
  entries: () => Promise<PlanEntries>
  /** Reloads the plan and its entries, and returns whether that worked. */
  reload: () => Promise<boolean>
}

/**
 * Identifies what the user wants to change in a plan. If a request is retried after a lost
 * response, the service recognizes it by this, and applies the change only once.
 */
type WriteIdentity =
  /**
   * For changes that add something to the plan. A retry is recognized even if other things have
   * been added since.
   */
  | { additionIdentity: readonly unknown[]; changeIdentity?: never }
  /**
   * For changes that set a value. If the user sets A, then B, then A again, the last request is a
   * new change, not a retry of the first one.
   */
  | { changeIdentity: readonly unknown[]; additionIdentity?: never }

export type PlanWrite = WriteIdentity & {
  buildRequest: RequestBuilder
  /** Prefix of the request id. Defaults to "plans-panel-" and the id of the plan. */
  prefix?: string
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
const readWriteResponse = object({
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
export type PlanWriteResponse = Read<typeof readWriteResponse>

export interface PlanWriteResult extends PlanWriteResponse {
  /** The id that `buildRequest` got for a new record. */
  newId: string
}

/**
 * Request ids for recognizing retries. They are kept after a plan is closed, because the user may
 * reopen it and retry.
 */
const retryIds = createRetryIdStore()

/**
 * Returns a function that sends writes to a plan one after the other. Each write is based on the
 * version that the previous one has created, and on the latest entries.
 */
export function createPlanWriteQueue(store: PlanStore, request: Client = plansRequest) {
  /**
   * Version number of the plan in the last response. The loaded plan may still have an older one.
   */
  let lastResponseVersion = 0
  let lastWrite: Promise<unknown> = Promise.resolve()

  async function submitPlanWrite(write: PlanWrite, uuid: string): Promise<PlanWriteResponse> {
    const plan = await store.plan()
    const isTree = plan.structure_mode === 'canonical_v2'
    const preparedRequest = write.buildRequest(isTree ? await store.entries() : NO_ENTRIES, uuid)
    const id = planRequestId(write.prefix ?? `plans-panel-${plan.id}`, uuid)
    const row_version = Math.max(lastResponseVersion, plan.row_version)
    const options = { unreachable: write.errorMessage, read: readWriteResponse }
    if ('operations' in preparedRequest)
      return request(path`/api/plans/${plan.id}/changes`, {
        ...options,
        method: 'POST',
        json: {
          client_request_id: id,
          change_set: {
            plan_ref: { id: plan.id, version: row_version },
            artifact_refs: [],
            operations: preparedRequest.operations,
            requested_outcomes: preparedRequest.outcomes ?? [],
            requires_confirmation: false,
          },
        },
      })
    const callOptions = { ...options, method: preparedRequest.method }
    const address = path`/api/plans/${plan.id}` + preparedRequest.path
    if (isTree)
      return request(address, {
        ...callOptions,
        json: { ...preparedRequest.json, row_version, client_request_id: id },
      })
    return request(address, {
      ...callOptions,
      ...(preparedRequest.json && { json: preparedRequest.json }),
      headers: getRequestIdHeader(id),
    })
  }

  async function submitPlanWriteAndReload(write: PlanWrite): Promise<PlanWriteResult> {
    try {
      const { id: planId } = await store.plan()
      const { additionIdentity, changeIdentity, errorMessage } = write
      // Each addition has its own slot, so that it keeps its request id if other changes are sent
      // before the retry. Changes that set a value share a slot if they have the same error message,
      // so that setting an earlier value again counts as a new change.
      const slot = JSON.stringify([planId, additionIdentity ?? errorMessage])
      const response = await retryIds.send(
        slot,
        additionIdentity ?? changeIdentity,
        async (id) => ({ ...(await submitPlanWrite(write, id)), newId: id }),
      )
      lastResponseVersion = response.row_version || lastResponseVersion
      await store.reload()
      return response
    } catch (failure) {
      if (!isConflictError(failure)) throw failure
      // The plan was changed elsewhere, so the next write has to use the version of the reloaded plan.
      lastResponseVersion = 0
      const isReloaded = await store.reload()
      const message = isReloaded
        ? write.conflictMessage
        : (write.reloadErrorMessage ?? write.conflictMessage)
      throw message ? new Error(message, { cause: failure }) : failure
    }
  }

  return (write: PlanWrite): Promise<PlanWriteResult> => {
    const response = lastWrite.then(() => submitPlanWriteAndReload(write))
    lastWrite = response.catch(() => {})
    return response
  }
}

const NO_ENTRIES: PlanEntries = { items: [], view: null }

const planRequestId = (prefix: string, uuid: string): string => `${prefix}-${uuid}`.slice(0, 100)
