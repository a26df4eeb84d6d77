import { isConflictError, type Client } from '../../../lib/http.ts'
import { toObjectOrEmpty, flag, list, number, object, text, type Read } from '../../../lib/read.ts'
import { createRetryIdStore } from '../../../lib/retryIds.ts'
import { hasEditableTree, plansRequest } from '../plans.ts'
import type { PlanEntries } from '../entryRecords.ts'
import type { Plan } from '../records.ts'
import { completePlanRequest, planRequestId } from './completePlanRequest.ts'
import type { RequestBuilder } from './requestBuilders.ts'

/** Access to the opened plan, as it was loaded last. */
export interface PlanStore {
  waitForPlan: () => Promise<Plan>
  waitForEntries: () => Promise<PlanEntries>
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
 * Sends the requests, and remembers the ids of those without a response. If the user repeats such a
 * change, the same id is sent again. The ids are kept after a plan is closed, because the user may
 * reopen it and retry.
 */
const retryableRequests = createRetryIdStore()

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
      const { id: planId } = await store.waitForPlan()
      const result = await retryableRequests.send(
        getRetryGroup(planId, change),
        change.retryKey,
        (uuid) => submitChange(change, uuid),
      )
      lastResponseVersion = result.row_version || lastResponseVersion
      await store.reload()
      return result
    } catch (failure) {
      throw isConflictError(failure) ? await reloadAfterConflict(change, failure) : failure
    }
  }

  async function submitChange(change: PlanChange, uuid: string): Promise<PlanChangeResult> {
    const plan = await store.waitForPlan()
    const latestEntries = hasEditableTree(plan) ? await store.waitForEntries() : NO_ENTRIES
    // New records get the uuid of the request, so that a retry adds the same record.
    const { address, ...options } = completePlanRequest(change.buildRequest(latestEntries, uuid), {
      plan,
      version: Math.max(lastResponseVersion, plan.row_version),
      requestId: planRequestId(change.requestIdPrefix ?? `plans-panel-${plan.id}`, uuid),
    })
    const response = await request(address, {
      ...options,
      unreachable: change.errorMessage,
      read: readChangeResponse,
    })
    return { ...response, newId: uuid }
  }

  /**
   * Reloads the plan, because it was changed elsewhere, and the next change has to use the new version.
   * Returns the error to show.
   */
  async function reloadAfterConflict(change: PlanChange, failure: unknown): Promise<unknown> {
    lastResponseVersion = 0
    const isReloaded = await store.reload()
    const message = isReloaded
      ? change.conflictMessage
      : (change.reloadErrorMessage ?? change.conflictMessage)
    return message ? new Error(message, { cause: failure }) : failure
  }

  return sendChange
}

const NO_ENTRIES: PlanEntries = { items: [], view: null }

/**
 * Returns the group of a change. In each group, only the last request can be retried with the same id.
 * An addition has a group of its own, so that later changes don't replace its id. All other changes of
 * the same kind share one.
 */
const getRetryGroup = (planId: number, { retryKey, isAddition }: PlanChange) =>
  JSON.stringify([planId, isAddition ? retryKey : retryKey[0]])
