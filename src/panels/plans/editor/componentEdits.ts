import { sortItemsByIdOrder } from '../entryOrder.ts'
import type { PlanComponent } from '../componentRecords.ts'

/**
 * Unsaved changes to the components of an entry, such as its recipes. They are stored separately
 * from the saved components, so that a component that is added elsewhere appears immediately.
 */
export interface ComponentEdits {
  changes: Record<string, Partial<PlanComponent>>
  /**
   * Components that were added in the editor. If the user was still typing during a save, the form
   * stays open, and they stay in this list. `applyComponentEdits` ignores those that are stored.
   */
  added: PlanComponent[]
  /**
   * Ids of the components in the order that the user has chosen. Empty if the saved order wasn't
   * changed.
   */
  order: string[]
  /**
   * IDs of the components that the user has removed. If an entry has no components, its own text is
   * displayed as one, so its ID can be in this list, too.
   */
  removed: string[]
}

export const NO_EDITS: ComponentEdits = { changes: {}, added: [], order: [], removed: [] }

/** Returns the components of an entry with the unsaved changes. */
export function applyComponentEdits(
  storedComponents: readonly PlanComponent[],
  { changes, added, order, removed }: ComponentEdits,
): PlanComponent[] {
  // After a save, components that were added in the editor are also stored.
  const unsavedComponents = added.filter(({ id }) =>
    storedComponents.every((stored) => stored.id !== id),
  )
  const components = [...storedComponents, ...unsavedComponents]
    .filter(({ id }) => !removed.includes(id))
    .map((component) => ({ ...component, ...changes[component.id] }))
  return sortItemsByIdOrder(components, order)
}

// Each of these functions returns the edits after the user has changed something in the editor.

export const addComponent = (edits: ComponentEdits, component: PlanComponent): ComponentEdits => ({
  ...edits,
  added: [...edits.added, component],
})

export const changeComponent = (
  edits: ComponentEdits,
  id: string,
  changes: Partial<PlanComponent>,
): ComponentEdits => ({
  ...edits,
  changes: { ...edits.changes, [id]: { ...edits.changes[id], ...changes } },
})

/** `displayedIds` are the ids of all components in their current order. */
export const moveComponent = (
  edits: ComponentEdits,
  displayedIds: readonly string[],
  id: string,
  newIndex: number,
): ComponentEdits => ({
  ...edits,
  order: displayedIds.filter((other) => other !== id).toSpliced(newIndex, 0, id),
})

/** The component may also be the entry's own text, which is displayed as one. */
export const removeComponent = (edits: ComponentEdits, id: string): ComponentEdits => ({
  ...forgetAddedComponent(edits, id),
  removed: [...edits.removed, id],
})

/**
 * For a component that is deleted immediately. If it was added in the editor and saved since, it would
 * otherwise reappear as an unsaved one.
 */
export const forgetAddedComponent = (edits: ComponentEdits, id: string): ComponentEdits => ({
  ...edits,
  added: edits.added.filter((component) => component.id !== id),
})
