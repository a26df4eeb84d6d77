import type { PlanComponent, Supply } from '../records.ts'

export interface SupplyGroup {
  /** Id of the component. Empty for supplies that are shared by the whole entry. */
  id: string
  title: string
  supplies: Supply[]
}

/**
 * Groups supplies in the order of the components, followed by those whose component no longer
 * exists and the shared ones.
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
