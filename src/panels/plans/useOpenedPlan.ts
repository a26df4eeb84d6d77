import { useState } from 'react'
import {
  useLoad,
  useStableCallback,
  useRefreshOnWindowFocus,
  type Loaded,
} from '../../kit/data/index.ts'
import {
  loadItemsLinkedToPlan,
  loadPlanEntries,
  loadPlanResources,
  getPlanFormatAndCapabilities,
} from './plans.ts'
import { DEFAULT_PLAN_ENTRY_TYPES, GENERIC_ENTRY } from './kinds.ts'
import type { Plan } from './records.ts'
import { createPlanChangeSender } from './changes/planChangeQueue.ts'

/**
 * An opened plan with its entries and attachments. The plan itself has already loaded, but the rest
 * may still be loading.
 */
export function useOpenedPlan(loadedPlan: Loaded<Plan> & { data: Plan }) {
  const { data: plan } = loadedPlan
  const { id } = plan
  const reloadOptions = { reloadOn: ['plans'] } as const
  const entries = useLoad(
    ['plan entries', id],
    (signal) => loadPlanEntries(id, signal),
    reloadOptions,
  )
  const resources = useLoad(
    ['plan resources', id],
    (signal) => loadPlanResources(id, signal),
    reloadOptions,
  )
  const linkedItems = useLoad(
    ['items linked to plan', id],
    (signal) => loadItemsLinkedToPlan(id, signal),
    reloadOptions,
  )
  const waitForPlan = useStableCallback(() => loadedPlan.waitForData())
  const waitForEntries = useStableCallback(() => entries.waitForData())
  const reloadPlanAndEntries = useStableCallback(async () => {
    const results = await Promise.all([loadedPlan.reload(), entries.reload()])
    return results.every(Boolean)
  })
  // Refresh the plan when the user returns to the page. Otherwise, the user's next change would be
  // rejected if someone else has changed the plan in the meantime.
  useRefreshOnWindowFocus((isStillValid) =>
    Promise.all([
      loadedPlan.refreshInBackground(isStillValid),
      entries.refreshInBackground(isStillValid),
    ]),
  )
  const [sendChange] = useState(() =>
    createPlanChangeSender({ waitForPlan, waitForEntries, reload: reloadPlanAndEntries }),
  )
  return {
    plan,
    capabilities: getPlanFormatAndCapabilities(plan, entries.data?.view ?? null),
    entries,
    resources,
    linkedItems,
    sendChange,
    async reloadAll() {
      await Promise.all([reloadPlanAndEntries(), resources.reload(), linkedItems.reload()])
    },
  }
}

export type OpenedPlan = ReturnType<typeof useOpenedPlan>

/** Returns the sections and entries of a plan. Empty until they have loaded. */
export const getPlanTree = ({ entries }: OpenedPlan) => entries.data?.view?.tree ?? []

const getPlanEntryTypes = ({ entries }: OpenedPlan) =>
  entries.data?.view?.entry_types.length ? entries.data.view.entry_types : DEFAULT_PLAN_ENTRY_TYPES

export const getEntryTypeOptions = (openedPlan: OpenedPlan) =>
  getPlanEntryTypes(openedPlan).map(({ type: value, label }) => ({ value, label }))

/** Returns what entries of a type can contain. Unknown types are treated as generic ones. */
export const findPlanEntryType = (openedPlan: OpenedPlan, typeName: string) =>
  getPlanEntryTypes(openedPlan).find(({ type }) => type === typeName) ?? GENERIC_ENTRY
