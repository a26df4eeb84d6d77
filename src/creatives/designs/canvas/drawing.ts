import { LIMITS } from '../../document/limits.ts'
import type { PathElement, PathPoint } from '../../document/records.ts'
import type { Point } from '../../geometry/boxes.ts'
import { SNAP_DISTANCE, snapToGuides } from '../../geometry/guides.ts'
import {
  createFreehandPath,
  createPenPath,
  DRAWN_COLOR,
  getMinPathPointCount,
  snapLineEndToAngle,
  type DrawnPath,
} from '../../geometry/paths.ts'
import { getCanvasScale } from '../session/createDesignSession.ts'
import { insertAndSelectObjects, getCurrentPage } from '../session/objects.ts'
import { clampPointToPage, type Pointer, type Press, type Tool } from './press.ts'

const toPathPoint = ({ x, y }: Point): PathPoint => [x, y]

/** Returns the point on the page for the position of the pointer, or of the press itself. */
const snapPointerToGuides = (press: Press, { pagePoint, alt }: Pointer = press): Point =>
  snapToGuides(
    clampPointToPage(pagePoint, press.page),
    press.page,
    SNAP_DISTANCE / press.scale,
    alt,
  )

const createDrawnPath = (points: readonly PathPoint[]): DrawnPath => ({ points, handles: [] })

/**
 * Minimum length of a drag that curves the line when placing a point with the pen tool, in screen
 * pixels. Shorter drags count as a click.
 */
const MIN_BEND = 2

/**
 * Pen tool: places a point of the path with each click. If the user drags before releasing the
 * pointer, the line is curved on both sides of the point.
 */
export const penTool: Tool = (press) => {
  const { design, toast } = press.studio
  const { points, handles } = design.getState().drawn ?? createDrawnPath([])
  if (points.length >= LIMITS.pathPoints) {
    toast('A path supports up to 256 points. Finish this shape first.', 'info')
    return null
  }
  const point = snapPointerToGuides(press)
  const placedPoints = [...points, toPathPoint(point)]
  const previousHandles = points.map((_point, index) => handles[index] ?? null)
  const showPathWithLastHandle = (lastHandle: DrawnPath['handles'][number]) =>
    design.changeToolState({
      drawn: { points: placedPoints, handles: [...previousHandles, lastHandle] },
    })
  showPathWithLastHandle(null)
  return {
    move({ pagePoint }) {
      const to = clampPointToPage(pagePoint, press.page)
      if (Math.hypot(to.x - point.x, to.y - point.y) * press.scale <= MIN_BEND) return
      showPathWithLastHandle({ out: toPathPoint(to), in: [2 * point.x - to.x, 2 * point.y - to.y] })
    },
    cancel: () => design.changeToolState({ drawn: null }),
  }
}

const MAX_RECORDED = 4096

/** Freehand tool: draws a line that follows the pointer. */
export const freehandTool: Tool = (press) => {
  const { design } = press.studio
  const points = [toPathPoint(snapPointerToGuides(press))]
  const showDrawnPath = () => design.changeToolState({ drawn: createDrawnPath([...points]) })
  showDrawnPath()
  return {
    move(_to, trail) {
      for (const point of trail) {
        const next = clampPointToPage(point, press.page)
        const [x, y] = points.at(-1)!
        const hasMoved = Math.hypot(next.x - x, next.y - y) * press.scale > 1
        if (hasMoved && points.length < MAX_RECORDED) points.push(toPathPoint(next))
      }
      showDrawnPath()
    },
    end: () => finishDraggedPath(press, design.getState().closesPaths),
    cancel: () => design.changeToolState({ drawn: null }),
  }
}

/** Line tool: draws a straight line from the start to the end of the drag. */
export const lineTool: Tool = (press) => {
  const { design } = press.studio
  const from = snapPointerToGuides(press)
  return {
    move(to) {
      const end = snapPointerToGuides(press, to)
      const constrainedEnd = to.shift ? snapLineEndToAngle(from, end) : end
      design.changeToolState({
        drawn: createDrawnPath([toPathPoint(from), toPathPoint(constrainedEnd)]),
      })
    },
    end: () => finishDraggedPath(press, false),
    cancel: () => design.changeToolState({ drawn: null }),
  }
}

/**
 * A freehand line is simplified when it's finished. This is how far the result can be from the line
 * as it was drawn, in screen pixels.
 */
const TOLERANCE = 0.75

function finishDraggedPath({ studio }: Press, closed: boolean): void {
  const state = studio.design.getState()
  const tolerance = TOLERANCE / Math.max(0.01, getCanvasScale(state))
  const points = state.drawn?.points ?? []
  studio.design.changeToolState({ drawn: null })
  addPathOrShowHint(studio, createFreehandPath(points, closed, DRAWN_COLOR, tolerance), closed)
}

/** Turns the points that were placed with the pen into an object. */
export function finishPenPath(studio: Press['studio']): void {
  const { drawn, closesPaths } = studio.design.getState()
  const { points, handles } = drawn ?? createDrawnPath([])
  addPathOrShowHint(studio, createPenPath(points, handles, closesPaths), closesPaths)
}

export const canFinishPenPath = (pointCount: number, isClosed: boolean): boolean =>
  pointCount >= getMinPathPointCount(isClosed)

function addPathOrShowHint(
  { design, toast }: Press['studio'],
  path: PathElement | null,
  closed: boolean,
): void {
  const state = design.getState()
  if (state.readOnly || (getCurrentPage(state)?.elements.length ?? 0) >= LIMITS.elements) return
  if (!path) {
    const hint = closed
      ? 'Place at least three points to close a shape.'
      : 'Place at least two points for a line.'
    toast(hint, 'info')
    return
  }
  insertAndSelectObjects(design, [path])
  design.pickTool('select')
}

/** Removes the last point that was placed with the pen. */
export function removeLastDrawnPoint({ design }: Pick<Press['studio'], 'design'>): void {
  const { drawn } = design.getState()
  if (!drawn) return
  const [points, handles] = [drawn.points.slice(0, -1), drawn.handles.slice(0, -1)]
  design.changeToolState({ drawn: points.length > 0 ? { points, handles } : null })
}
