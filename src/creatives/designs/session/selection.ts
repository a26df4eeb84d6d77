import type { DesignSession } from './createDesignSession.ts'
import { getCurrentPage } from './objects.ts'

/**
 * Selects an object and all others in its group, or nothing if `id` is null. With `toggles`, they are
 * added to the selection, or removed from it if they were already selected.
 */
export function selectObjectWithGroup(
  design: DesignSession,
  id: string | null,
  { toggles = false } = {},
): void {
  if (id === null) return design.select([])
  const state = design.getState()
  const group = getObjectIdsInSameGroup(state, id)
  if (!toggles && !state.selectsMany) return design.select(group)
  const isSelected = state.selected.includes(id)
  const otherSelectedIds = state.selected.filter((each) => !group.includes(each))
  design.select(isSelected ? otherSelectedIds : [...otherSelectedIds, ...group])
}

function getObjectIdsInSameGroup(
  state: ReturnType<DesignSession['getState']>,
  objectId: string,
): string[] {
  const objects = getCurrentPage(state)?.elements ?? []
  const group = objects.find((object) => object.id === objectId)?.group_id
  return group ? objects.flatMap((each) => (each.group_id === group ? each.id : [])) : [objectId]
}
