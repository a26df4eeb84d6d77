import type { PathElement, PathHandles, PathPoint, VectorPath } from '../../document/records.ts'
import { movePathHandle, movePathPoint, toRelativeBoxPoint } from '../../geometry/paths.ts'
import type { DesignSession } from '../session/createDesignSession.ts'
import type { OpenDesign } from '../session/designState.ts'
import {
  changeLastSelectedObject,
  getLastSelectedObjectWithDragChanges,
} from '../session/objects.ts'
import type { Tool } from './press.ts'
import { applyGestureChanges } from './selecting.ts'

/** Returns the path whose points are being edited, including the changes of a running gesture. */
export function getEditedPath(state: OpenDesign): PathElement | null {
  const object = state.tool === 'points' ? getLastSelectedObjectWithDragChanges(state) : null
  return object?.type === 'path' && !object.locked ? object : null
}

/** Drags a point of the selected path, or one of its curve handles. */
export const pathPointTool: Tool = ({ studio: { design }, target, pagePoint }) => {
  const object = getEditedPath(design.getState())
  const pressedHandle = findPathPointHandle(target)
  if (!object || !pressedHandle) return null
  const { pointIndex, handleSide } = pressedHandle
  const { points, handles } = object.path
  // A curve handle that doesn't exist yet starts at its point.
  const originalPosition = (handleSide && handles?.[pointIndex]?.[handleSide]) ?? points[pointIndex]
  if (!originalPosition) return null
  // The pointer may be slightly off the center of the point. Keep this distance during the drag, so
  // that the point doesn't jump.
  const pressedPoint = toRelativeBoxPoint(object, pagePoint)
  design.changeToolState({ selectedPointIndex: pointIndex })
  return {
    move(to) {
      const [x, y] = toRelativeBoxPoint(object, to.pagePoint)
      const newPosition: PathPoint = [
        originalPosition[0] + (x - pressedPoint[0]),
        originalPosition[1] + (y - pressedPoint[1]),
      ]
      const path = handleSide
        ? movePathHandle(object.path, pointIndex, handleSide, newPosition)
        : movePathPoint(object.path, pointIndex, newPosition)
      design.showLiveObjects([{ ...object, path }])
    },
    end: () => applyGestureChanges(design),
  }
}

/**
 * Returns the index of the pressed point. If one of its curve handles was pressed, also returns the
 * handle's side.
 */
function findPathPointHandle(target: Element) {
  const data = target.closest<SVGElement>('[data-path-node], [data-path-handle]')?.dataset
  if (!data) return null
  // Points have an index such as "3", and curve handles also have a side, such as "3:in".
  const [pointIndex, handleSide] = (data['pathHandle'] ?? data['pathNode'] ?? '').split(':')
  return {
    pointIndex: Number(pointIndex),
    handleSide: handleSide as keyof PathHandles | undefined,
  }
}

/** Changes the edited path, as one step that can be undone. */
export function changeEditedPath(
  design: DesignSession,
  change: (path: VectorPath) => VectorPath,
): void {
  const object = getEditedPath(design.getState())
  if (object) changeLastSelectedObject(design, { path: change(object.path) })
}
