import type { PlanComponent, Supply } from '../componentRecords.ts'

export interface SupplyGroup {
  /**
   * Id of the component to which the supplies belong. Empty for supplies that are shared by the
   * whole entry.
   */
  id: string
  title: string
  supplies: Supply[]
}

/**
 * Groups the supplies of an entry by component, in the order of the components. Supplies whose
 * component no longer exists and those shared by the whole entry come last.
 */
export function groupSuppliesByComponent(
  supplies: readonly Supply[],
  components: readonly Pick<PlanComponent, 'id' | 'title'>[],
  label: string,
): SupplyGroup[] {
  const ids = new Set(components.map(({ id }) => id))
  const orphans = new Set(
    supplies.map(({ component_id }) => component_id).filter((id) => id && !ids.has(id)),
  )
  return [
    ...components.map(({ id, title }) => ({ id, title: title || `(untitled ${label})` })),
    ...[...orphans].map((id) => ({ id, title: `(orphaned: ${id})` })),
    { id: '', title: 'Shared' },
  ]
    .map((group) => ({
      ...group,
      supplies: supplies.filter(({ component_id }) => component_id === group.id),
    }))
    .filter((group) => group.supplies.length > 0)
}
