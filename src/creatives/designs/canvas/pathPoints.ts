import type { PathElement, PathHandles, PathPoint, VectorPath } from '../../document/records.ts'
import { movePathHandle, movePathPoint, toBoxPoint } from '../../geometry/paths.ts'
import type { DesignSession, OpenDesign } from '../session/createDesignSession.ts'
import { changeObject, selectedObject } from '../session/objects.ts'
import type { Tool } from './press.ts'
import { commitLive } from './selecting.ts'

/** The path whose points are being edited, including changes of a running gesture. */
export function editedPath(open: OpenDesign): PathElement | null {
  const object = open.tool === 'points' ? selectedObject(open) : null
  return object?.type === 'path' && !object.locked ? object : null
}

/** Drags a point of the selected path, or one of its curve handles. */
export const pathPoints: Tool = ({ studio: { design }, target, at: pressed }) => {
  const object = editedPath(design.getState())
  const data = target.closest<SVGElement>('[data-path-node], [data-path-handle]')?.dataset
  if (!object || !data) return null
  const [place, side] = (data['pathHandle'] ?? data['pathNode'] ?? '').split(':')
  const pathPoint = Number(place)
  const bend = side as keyof PathHandles | undefined
  const { points, handles } = object.path
  const from = (bend && handles?.[pathPoint]?.[bend]) ?? points[pathPoint]
  if (!from) return null
  // The pointer may have grabbed the grip next to its center, so keep that distance.
  const grabbed = toBoxPoint(object, pressed)
  design.changeSketch({ pathPoint })
  return {
    move({ at }) {
      const [x, y] = toBoxPoint(object, at)
      const to: PathPoint = [from[0] + (x - grabbed[0]), from[1] + (y - grabbed[1])]
      const path = bend
        ? movePathHandle(object.path, pathPoint, bend, to)
        : movePathPoint(object.path, pathPoint, to)
      design.showLive([{ ...object, path }])
    },
    end: () => commitLive(design),
  }
}

/** Changes the edited path, as one step that can be undone. */
export function changePath(design: DesignSession, change: (path: VectorPath) => VectorPath): void {
  const object = editedPath(design.getState())
  if (object) changeObject(design, { path: change(object.path) })
}
