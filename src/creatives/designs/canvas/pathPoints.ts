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
export const pathPointTool: Tool = ({ studio: { design }, target, at: pressed }) => {
  const object = getEditedPath(design.getState())
  const data = target.closest<SVGElement>('[data-path-node], [data-path-handle]')?.dataset
  if (!object || !data) return null
  // For example, "3" for a point, and "3:in" for one of its curve handles.
  const [indexText, side] = (data['pathHandle'] ?? data['pathNode'] ?? '').split(':')
  const pointIndex = Number(indexText)
  const handleSide = side as keyof PathHandles | undefined
  const { points, handles } = object.path
  // A curve handle that doesn't exist yet starts at its point.
  const originalPosition = (handleSide && handles?.[pointIndex]?.[handleSide]) ?? points[pointIndex]
  if (!originalPosition) return null
  // The pointer may be slightly off the center of the point. Keep this distance during the drag, so
  // that the point doesn't jump.
  const pressedPoint = toRelativeBoxPoint(object, pressed)
  design.changeSketch({ selectedPointIndex: pointIndex })
  return {
    move({ at }) {
      const [x, y] = toRelativeBoxPoint(object, at)
      const to: PathPoint = [
        originalPosition[0] + (x - pressedPoint[0]),
        originalPosition[1] + (y - pressedPoint[1]),
      ]
      const path = handleSide
        ? movePathHandle(object.path, pointIndex, handleSide, to)
        : movePathPoint(object.path, pointIndex, to)
      design.showLiveObjects([{ ...object, path }])
    },
    end: () => applyGestureChanges(design),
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
