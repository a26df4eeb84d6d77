import { getEntryRequestBuilders } from '../changes/getEntryRequestBuilders.ts'
import type { PlanComponent } from '../componentRecords.ts'
import type { PlanEntries, PlanItem } from '../entryRecords.ts'
import type { OpenedPlan } from '../useOpenedPlan.ts'

/**
 * Deletes a component immediately, without waiting until the user saves the entry. It reappears if
 * the request fails.
 */
export function deleteStoredComponent(
  { plan, entries, sendChange }: OpenedPlan,
  item: PlanItem,
  { id, title }: Pick<PlanComponent, 'id' | 'title'>,
) {
  const sendRemoval = () =>
    sendChange({
      retryKey: ['remove component', item.id, id],
      buildRequest: getEntryRequestBuilders(plan, item).removeComponent(item, id),
      errorMessage: 'Failed to delete recipe.',
    })
  const applyRemoval = (current: PlanEntries): PlanEntries => ({
    ...current,
    items: current.items.map((other) =>
      other.id === item.id
        ? { ...other, components: other.components.filter((component) => component.id !== id) }
        : other,
    ),
  })
  return entries.changeOptimistically({
    update: applyRemoval,
    save: sendRemoval,
    recordTitle: title,
  })
}
