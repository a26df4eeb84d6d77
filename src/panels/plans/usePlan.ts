import { useState } from 'react'
import { useLoad, useStableCallback, useRefreshOnFocus, type Loaded } from '../../kit/data/index.ts'
import { loadLinkedActions, loadPlanEntries, loadPlanResources, planRegime } from './plans.ts'
import type { Plan } from './records.ts'
import { createPlanWrites } from './writes/planWrites.ts'

/**
 * An opened plan with its entries and links. The plan itself has already loaded, but the rest may
 * still be loading.
 */
export function usePlan(record: Loaded<Plan> & { data: Plan }) {
  const { data: plan } = record
  const { id } = plan
  const follow = { reloadOn: ['plans'] } as const
  const entries = useLoad(['plan entries', id], (signal) => loadPlanEntries(id, signal), follow)
  const resources = useLoad(
    ['plan resources', id],
    (signal) => loadPlanResources(id, signal),
    follow,
  )
  const linked = useLoad(['plan actions', id], (signal) => loadLinkedActions(id, signal), follow)
  const planNow = useStableCallback(() => record.current())
  const entriesNow = useStableCallback(() => entries.current())
  const reload = useStableCallback(async () => {
    const answers = await Promise.all([record.reload(), entries.reload()])
    return answers.every(Boolean)
  })
  // Without this, the first click would fail if someone else has changed the plan in the meantime.
  useRefreshOnFocus((isStillValid) =>
    Promise.all([record.refresh(isStillValid), entries.refresh(isStillValid)]),
  )
  const [send] = useState(() => createPlanWrites({ plan: planNow, entries: entriesNow, reload }))
  return {
    plan,
    regime: planRegime(plan, entries.data?.view ?? null),
    entries,
    resources,
    linked,
    send,
    async reloadAll() {
      await Promise.all([reload(), resources.reload(), linked.reload()])
    },
  }
}

export type OpenPlan = ReturnType<typeof usePlan>
