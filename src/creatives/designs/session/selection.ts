import type { DesignSession } from './createDesignSession.ts'
import { shownPage } from './objects.ts'

/**
 * Selects an object with its group, or nothing if `id` is null. With `adds`, it is added to the
 * selection, or removed if it was already selected.
 */
export function selectObject(
  design: DesignSession,
  id: string | null,
  { adds = false } = {},
): void {
  const open = design.getState()
  const group = id === null ? [] : groupOf(open, id)
  if (id === null || !(adds || open.selectsMany)) return design.select(group)
  const others = open.selected.filter((each) => !group.includes(each))
  design.select(open.selected.includes(id) ? others : [...others, ...group])
}

function groupOf(open: ReturnType<DesignSession['getState']>, id: string): string[] {
  const objects = shownPage(open)?.elements ?? []
  const group = objects.find((object) => object.id === id)?.group_id
  return group ? objects.flatMap((each) => (each.group_id === group ? each.id : [])) : [id]
}
