import { useBackgroundSaves } from '../../kit/data/index.ts'
import { announce } from '../../lib/events.ts'
import { plural } from '../../lib/text.ts'
import { path } from '../../lib/urls.ts'
import type { PlanComponent, PlanItem, PlanNode } from './records.ts'
import type { OpenPlan } from './usePlan.ts'
import { spawnSupplies } from './writes/canonical.ts'
import type { PlanAnswer, PlanWrite } from './writes/planWrites.ts'

/** Sends supplies to Shopping, and lets the service read ingredients from web pages. */
export function useHandOffs(
  { plan, send, linked, entries }: OpenPlan,
  toast: (text: string) => void,
) {
  // The request may wait for other writes, and the user can leave before it's sent.
  const orders = useBackgroundSaves()
  const order = (write: PlanWrite) => orders.save(() => send(write))
  return {
    async sendNodeToShopping({ id, title }: PlanNode) {
      const answer = await order({
        adds: ['shopping', id],
        write: spawnSupplies(id),
        failed: 'Failed to send this plan entry to Shopping.',
      })
      announce('qv:supplies-refresh')
      toast(shoppingNotice(title, answer))
      await linked.reload()
    },
    /** Sends all supplies of an entry, or those of one component. */
    async sendItemToShopping({ id }: PlanItem, component?: PlanComponent) {
      const { message } = await order({
        adds: ['shopping', id, component?.id],
        write: () => ({
          method: 'POST',
          path: path`/items/${id}/spawn-supplies`,
          json: component && { component_id: component.id },
        }),
        prefix: ['plans-shopping', plan.id, id, component?.id].filter(Boolean).join('-'),
        failed: component
          ? 'Failed to send this component to shopping'
          : 'Failed to send to shopping list',
      })
      const usual = component ? 'Added this component to shopping.' : 'Added to shopping list.'
      toast(message || usual)
      await linked.reload()
    },
    /** Reads the web page of a component, or of the first one that hasn't been read yet. */
    async fetchIngredients(item: PlanItem, component?: PlanComponent) {
      const isTree = plan.structure_mode === 'canonical_v2'
      const answer = send({
        adds: ['fetch', item.id, component?.id],
        write: () => ({
          method: 'POST',
          path: path`/items/${item.id}/enrich`,
          json: isTree
            ? { component_id: (component ?? componentToFetch(item))?.id ?? null }
            : undefined,
        }),
        prefix: `plans-enrich-${plan.id}-${item.id}`,
        failed: 'Failed to fetch ingredients.',
      })
      // The entry contains the result, so reload it even if the response was lost.
      answer.catch(() => void entries.reload())
      const { ok, supplies_inserted, error } = await answer
      if (!ok) throw new Error(error || 'Could not fetch ingredients from this URL.')
      toast(
        supplies_inserted > 0
          ? `Pulled ${plural(supplies_inserted, 'ingredient')} from the recipe.`
          : 'Recipe fetched, but no ingredients were extracted.',
      )
    },
  }
}

export function shoppingNotice(
  title: string,
  { status, warnings }: Pick<PlanAnswer, 'status' | 'warnings'>,
): string {
  if (status === 'queued') return `Queued “${title}” for Shopping.`
  if (status !== 'partial') return `Sent “${title}” to Shopping.`
  return [`Shopping received part of “${title}”.`, ...warnings].filter(Boolean).join(' ')
}

export function componentToFetch(item: PlanItem): PlanComponent | undefined {
  const withAddress = item.components.filter(({ url }) => url)
  const isUnread = ({ id }: PlanComponent) =>
    item.component_enrichment_states[id]?.state !== 'succeeded'
  return withAddress.find(isUnread) ?? withAddress[0]
}
