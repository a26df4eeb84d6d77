import type { PlanComponent, Supply } from '../records.ts'

export interface SupplyGroup {
  /** Of its component; empty for those that all of the entry shares. */
  id: string
  title: string
  supplies: Supply[]
}

/** In the order of the components, then those whose component is gone, then the shared ones. */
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
