import type { DesignElement } from '../../document/records.ts'
import { applyDragToObjects, type DragMode } from '../../geometry/applyDragToObjects.ts'
import type { DesignSession } from '../session/createDesignSession.ts'
import { changeObjects, getSelectedObjects } from '../session/objects.ts'
import { selectObjectWithGroup } from '../session/selection.ts'
import type { Press, Tool } from './press.ts'

/**
 * Minimum distance, in screen pixels, before a movement counts as a drag. A slight movement during
 * a click must not move the object. Handles need less distance, because they are only pressed to be
 * dragged.
 */
const MIN_DISTANCE = 6
const MIN_DISTANCE_BY_HANDLE = 3

/** Selects the object under the pointer, and drags the selection or one of its handles. */
export const selectTool: Tool = (press) => {
  const { design } = press.studio
  const handle = press.target.closest<SVGElement>('[data-handle]')?.dataset['handle'] as
    | Exclude<DragMode, 'move'>
    | undefined
  if (!handle) {
    const canDrag = selectPressedObject(press)
    if (!canDrag) return null
  }
  const state = design.getState()
  const objects = getSelectedObjects(state)
  if (objects.length === 0 || objects.some(({ locked }) => locked)) return null
  const { page, pagePoint, screenPoint, scale } = press
  const drag = {
    page,
    objects,
    mode: handle ?? 'move',
    from: pagePoint,
    scale,
    snapsToObjects: state.snapsToObjects,
  } as const
  const minDistance = handle ? MIN_DISTANCE_BY_HANDLE : MIN_DISTANCE
  let hasMoved = false
  return {
    move(to) {
      const distance = Math.hypot(
        to.screenPoint.x - screenPoint.x,
        to.screenPoint.y - screenPoint.y,
      )
      hasMoved ||= distance >= minDistance
      const { shift, alt } = to
      if (hasMoved) design.showLiveObjects(applyDragToObjects(drag, to.pagePoint, { shift, alt }))
    },
    end: () => applyGestureChanges(design),
  }
}

/**
 * Selects the pressed object, and returns whether the selection can be dragged now. If the object
 * was already selected, the other selected objects stay selected.
 */
function selectPressedObject({ studio: { design }, target, shift }: Press): boolean {
  const id = target.closest<SVGElement>('[data-object]')?.dataset['object'] ?? null
  const { selected, selectsMany } = design.getState()
  const toggles = shift || selectsMany
  if (toggles || id === null || !selected.includes(id))
    selectObjectWithGroup(design, id, { toggles })
  // A click that adds or removes objects isn't the start of a drag.
  return !toggles
}

/** Applies the result of a drag on the canvas to the document, as one step that can be undone. */
export function applyGestureChanges(design: DesignSession): void {
  const { liveObjects } = design.getState()
  const getObjectDuringGesture = (object: DesignElement) => liveObjects.get(object.id) ?? object
  if (liveObjects.size > 0)
    changeObjects(design, getObjectDuringGesture, { ids: [...liveObjects.keys()] })
}
