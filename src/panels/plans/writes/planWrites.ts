import type { Client } from '../../../lib/http.ts'
import { isConflict } from '../../../lib/http.ts'
import { fieldsOf, flag, list, number, record, text, type Read } from '../../../lib/read.ts'
import { createRetryIds, idInHead } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { plansRequest } from '../plans.ts'
import type { Plan, PlanEntries } from '../records.ts'
import type { Write } from './entryWriter.ts'

export interface PlanStore {
  /** Both as they were read last. */
  plan: () => Promise<Plan>
  entries: () => Promise<PlanEntries>
  /** Reads both anew, side by side, and tells whether it worked. */
  reload: () => Promise<boolean>
}

/** What the user asks for. A press after a lost answer asks for the same and is done once. */
type Intent =
  /** Something is added or ordered, and others may be before it is asked for again. */
  | { adds: readonly unknown[]; sets?: never }
  /** Something stands otherwise from now on, and may be set back. */
  | { sets: readonly unknown[]; adds?: never }

export type PlanWrite = Intent & {
  write: Write
  /** Begins the id of the request: "plans-panel". */
  prefix?: string
  /** Says that it failed when the service said nothing at all. */
  failed: string
  /** Says that somebody else has changed the plan, which was read anew since. */
  conflict?: string
  /** The same, when it couldn't be read. */
  unread?: string
}

/** What the writes answer; each says a part of it. */
const readAnswer = record({
  row_version: number,
  status: text,
  message: text,
  warnings: list((warning) => text(warning) || text(fieldsOf(warning)['message'])),
  ok: flag,
  error: text,
  supplies_inserted: number,
  propagation_offer: flag,
  upcoming_linked_count: number,
})
export type PlanAnswer = Read<typeof readAnswer>

/** They outlive the plan that is open: who comes back to it may press again. */
const ids = createRetryIds()

/**
 * Sends the writes to a plan one after the other: each takes the version that the one before has
 * left, and finds the entries as they are by then.
 */
export function createPlanWrites(store: PlanStore, request: Client = plansRequest) {
  /** What the last answer said: the record may not have been read since. */
  let version = 0
  let last: Promise<unknown> = Promise.resolve()

  async function submit(write: PlanWrite, uuid: string): Promise<PlanAnswer> {
    const plan = await store.plan()
    const isTree = plan.structure_mode === 'canonical_v2'
    const made = write.write(isTree ? await store.entries() : NO_ENTRIES, uuid)
    const id = planRequestId(write.prefix ?? `plans-panel-${plan.id}`, uuid)
    const row_version = Math.max(version, plan.row_version)
    const options = { unreachable: write.failed, read: readAnswer }
    if ('operations' in made)
      return request(path`/api/plans/${plan.id}/changes`, {
        ...options,
        method: 'POST',
        json: {
          client_request_id: id,
          change_set: {
            plan_ref: { id: plan.id, version: row_version },
            artifact_refs: [],
            operations: made.operations,
            requested_outcomes: made.outcomes ?? [],
            requires_confirmation: false,
          },
        },
      })
    const call = { ...options, method: made.method }
    const address = path`/api/plans/${plan.id}` + made.path
    if (isTree)
      return request(address, {
        ...call,
        json: { ...made.json, row_version, client_request_id: id },
      })
    return request(address, {
      ...call,
      ...(made.json && { json: made.json }),
      headers: idInHead(id),
    })
  }

  async function carryOut(write: PlanWrite): Promise<PlanAnswer> {
    try {
      const { id: planId } = await store.plan()
      const slot = JSON.stringify([planId, write.adds ?? write.failed])
      const answer = await ids.send(slot, write.adds ?? write.sets, (id) => submit(write, id))
      version = answer.row_version || version
      await store.reload()
      return answer
    } catch (failure) {
      if (!isConflict(failure)) throw failure
      version = 0
      const isRead = await store.reload()
      const text = isRead ? write.conflict : (write.unread ?? write.conflict)
      throw text ? new Error(text, { cause: failure }) : failure
    }
  }

  return (write: PlanWrite): Promise<PlanAnswer> => {
    const answer = last.then(() => carryOut(write))
    last = answer.catch(() => {})
    return answer
  }
}

const NO_ENTRIES: PlanEntries = { items: [], view: null }

const planRequestId = (prefix: string, uuid: string): string => `${prefix}-${uuid}`.slice(0, 100)
