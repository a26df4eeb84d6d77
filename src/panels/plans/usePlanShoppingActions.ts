import { useBackgroundSaveTracker } from '../../kit/data/index.ts'
import { emitAppEvent } from '../../lib/events.ts'
import { formatCountWithNoun } from '../../lib/text.ts'
import { path } from '../../lib/urls.ts'
import { getSuppliesToShoppingRequestBuilder } from './changes/nodeRequests.ts'
import { hasEditableTree } from './plans.ts'
import type { PlanComponent } from './componentRecords.ts'
import type { PlanItem } from './entryRecords.ts'
import type { PlanNode } from './treeRecords.ts'
import type { OpenedPlan } from './useOpenedPlan.ts'
import type { PlanChangeResponse, PlanChange } from './changes/planChangeQueue.ts'

/**
 * Returns actions that copy supplies of a plan to the Shopping panel, and an action that lets the
 * service read ingredients from the web page of a recipe. A `PlanNode` is an entry in the plan's tree,
 * and a `PlanItem` one in its flat list, which is all that legacy plans have.
 */
export function usePlanShoppingActions(
  { plan, sendChange, linkedItems, entries }: OpenedPlan,
  toast: (text: string) => void,
) {
  // Track these requests as background saves. They may have to wait for other changes to the plan,
  // and the user can leave before they are sent.
  const backgroundSaves = useBackgroundSaveTracker()
  const sendChangeInBackground = (change: PlanChange) =>
    backgroundSaves.trackSave(() => sendChange(change))
  return {
    /** Sends all supplies of an entry to Shopping, in plans with a tree. */
    async sendNodeToShopping({ id, title }: PlanNode) {
      const response = await sendChangeInBackground({
        retryKey: ['send to shopping', id],
        isAddition: true,
        buildRequest: getSuppliesToShoppingRequestBuilder(id),
        errorMessage: 'Failed to send this plan entry to Shopping.',
      })
      emitAppEvent('qv:supplies-refresh')
      toast(getSentToShoppingMessage(title, response))
      await linkedItems.reload()
    },
    /**
     * Sends the supplies of one component to Shopping or, in legacy plans, all supplies of an entry.
     */
    async sendItemToShopping({ id }: PlanItem, component?: PlanComponent) {
      const { message } = await sendChangeInBackground({
        retryKey: ['send to shopping', id, component?.id],
        isAddition: true,
        buildRequest: () => ({
          method: 'POST',
          path: path`/items/${id}/spawn-supplies`,
          json: component && { component_id: component.id },
        }),
        requestIdPrefix: ['plans-shopping', plan.id, id, component?.id].filter(Boolean).join('-'),
        errorMessage: component
          ? 'Failed to send this component to shopping'
          : 'Failed to send to shopping list',
      })
      const defaultMessage = component
        ? 'Added this component to shopping.'
        : 'Added to shopping list.'
      toast(message || defaultMessage)
      await linkedItems.reload()
    },
    /**
     * Lets the service read the ingredients from the web page of a recipe. If no `component` is
     * given, uses the entry's first one whose page hasn't been read yet.
     */
    async fetchIngredients(item: PlanItem, component?: PlanComponent) {
      const response = sendChange({
        retryKey: ['fetch ingredients', item.id, component?.id],
        isAddition: true,
        buildRequest: () => ({
          method: 'POST',
          path: path`/items/${item.id}/enrich`,
          json: hasEditableTree(plan)
            ? { component_id: (component ?? findComponentWithUrlToFetch(item))?.id ?? null }
            : undefined,
        }),
        requestIdPrefix: `plans-enrich-${plan.id}-${item.id}`,
        errorMessage: 'Failed to fetch ingredients.',
      })
      // If the request fails, reload the entries, because the service may have read the ingredients
      // even if the response was lost.
      response.catch(() => void entries.reload())
      const { ok, supplies_inserted, error } = await response
      if (!ok) throw new Error(error || 'Could not fetch ingredients from this URL.')
      toast(
        supplies_inserted > 0
          ? `Pulled ${formatCountWithNoun(supplies_inserted, 'ingredient')} from the recipe.`
          : 'Recipe fetched, but no ingredients were extracted.',
      )
    },
  }
}

export function getSentToShoppingMessage(
  title: string,
  { status, warnings }: Pick<PlanChangeResponse, 'status' | 'warnings'>,
): string {
  if (status === 'queued') return `Queued “${title}” for Shopping.`
  if (status !== 'partial') return `Sent “${title}” to Shopping.`
  return [`Shopping received part of “${title}”.`, ...warnings].filter(Boolean).join(' ')
}

export function findComponentWithUrlToFetch(item: PlanItem): PlanComponent | undefined {
  const componentsWithUrl = item.components.filter(({ url }) => url)
  const hasUnfetchedDetails = ({ id }: PlanComponent) =>
    item.component_enrichment_states[id]?.state !== 'succeeded'
  return componentsWithUrl.find(hasUnfetchedDetails) ?? componentsWithUrl[0]
}
