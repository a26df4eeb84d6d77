import { formatCountWithNoun } from '../../../lib/text.ts'
import type { DesignElement } from '../../document/records.ts'
import type { OpenDesign } from '../session/designState.ts'
import { getCurrentPage } from '../session/objects.ts'

type CanvasSnapshot = ReturnType<typeof getCanvasStateForAnnouncements>

export const getCanvasStateForAnnouncements = (state: OpenDesign) => ({
  page: state.page,
  elements: getCurrentPage(state)?.elements,
  selected: state.selected,
  undoneStepCount: state.undoHistory?.future.length ?? 0,
})

/**
 * Returns the announcement for screen readers after the selected objects have changed, or after an
 * undo or redo. Null if there is nothing to announce.
 */
export function getCanvasChangeAnnouncement(
  before: CanvasSnapshot,
  now: CanvasSnapshot,
): string | null {
  if (before.page !== now.page) return null
  // An undo adds a step that can be redone, and a redo removes one.
  const isUndo = now.undoneStepCount > before.undoneStepCount
  const isUndoOrRedo = now.undoneStepCount !== before.undoneStepCount
  const removedObjects = findObjectsMissingInOtherSnapshot(before, now, isUndoOrRedo)
  if (removedObjects.length > 0) {
    const reverseAction = isUndo ? 'Redo' : 'Undo'
    const pronoun = removedObjects.length === 1 ? 'it' : 'them'
    return `${formatObjectNameOrCount(removedObjects)} deleted. ${reverseAction} brings ${pronoun} back.`
  }
  const addedObjects = findObjectsMissingInOtherSnapshot(now, before, isUndoOrRedo)
  if (addedObjects.length > 0) return `${formatObjectNameOrCount(addedObjects)} added`

  const previousSelection = getSelectedElements(before)
  const selection = getSelectedElements(now)
  const [first] = selection
  if (!first) return previousSelection.length > 0 ? 'Nothing selected' : null
  // Each selection is a new array, even if the user selects the same object again.
  if (now.selected !== before.selected) return `${formatObjectNameOrCount(selection)} selected`
  const previous = previousSelection.find(({ id }) => id === first.id)
  const hasMoved = previous && (previous.x !== first.x || previous.y !== first.y)
  return hasMoved
    ? `${formatObjectNameOrCount(selection)} at ${Math.round(first.x)}, ${Math.round(first.y)}`
    : null
}

const getSelectedElements = ({ elements = [], selected }: CanvasSnapshot) =>
  elements.filter(({ id }) => selected.includes(id))

/**
 * Returns the objects of one canvas snapshot that are missing in the other. Only looks at selected
 * objects, except after an undo or redo, which can also change others.
 */
const findObjectsMissingInOtherSnapshot = (
  snapshot: CanvasSnapshot,
  { elements: otherElements }: CanvasSnapshot,
  isUndoOrRedo: boolean,
) => {
  const objects = isUndoOrRedo ? (snapshot.elements ?? []) : getSelectedElements(snapshot)
  return objects.filter(({ id }) => !otherElements?.some((object) => object.id === id))
}

const formatObjectNameOrCount = (objects: readonly DesignElement[]) =>
  objects.length === 1 ? objects[0]!.name : formatCountWithNoun(objects.length, 'object')
