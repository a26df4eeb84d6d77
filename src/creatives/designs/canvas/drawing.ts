import { LIMITS } from '../../document/limits.ts'
import type { PathElement, PathPoint } from '../../document/records.ts'
import type { Point } from '../../geometry/boxes.ts'
import { SNAP_REACH, snapToGuides } from '../../geometry/guides.ts'
import {
  createFreehandPath,
  createPenPath,
  DRAWN_COLOUR,
  leastPoints,
  straighten,
  type DrawnPath,
} from '../../geometry/paths.ts'
import { scaleOf } from '../session/createDesignSession.ts'
import { addObjects, shownPage } from '../session/objects.ts'
import { clampToPage, type Pointer, type Press, type Tool } from './press.ts'

const pair = ({ x, y }: Point): PathPoint => [x, y]

const snapped = ({ page, scale }: Press, { at, alt }: Pointer): Point =>
  snapToGuides(clampToPage(at, page), page, SNAP_REACH / scale, alt)

const line = (points: readonly PathPoint[]): DrawnPath => ({ points, handles: [] })

/** Drags that are shorter than this, in screen pixels, count as a click and don't bend the line. */
const MIN_BEND = 2

/** Places a point. Dragging from there bends the line on both sides of the point. */
export const pen: Tool = (press) => {
  const { design, toast } = press.studio
  const { points, handles } = design.getState().drawn ?? line([])
  if (points.length >= LIMITS.pathPoints) {
    toast('A path supports up to 256 points. Finish this shape first.', 'info')
    return null
  }
  const point = snapped(press, press)
  const placed = [...points, pair(point)]
  const bends = points.map((_point, index) => handles[index] ?? null)
  const draw = (bend: DrawnPath['handles'][number]) =>
    design.changeSketch({ drawn: { points: placed, handles: [...bends, bend] } })
  draw(null)
  return {
    move({ at }) {
      const to = clampToPage(at, press.page)
      if (Math.hypot(to.x - point.x, to.y - point.y) * press.scale <= MIN_BEND) return
      draw({ out: pair(to), in: [2 * point.x - to.x, 2 * point.y - to.y] })
    },
    cancel: () => design.changeSketch({ drawn: null }),
  }
}

const MAX_RECORDED = 4096

/** Draws a line along the path of the pointer. */
export const freehand: Tool = (press) => {
  const { design } = press.studio
  const points = [pair(snapped(press, press))]
  const draw = () => design.changeSketch({ drawn: line([...points]) })
  draw()
  return {
    move(_to, trail) {
      for (const point of trail) {
        const next = clampToPage(point, press.page)
        const [x, y] = points.at(-1)!
        const isApart = Math.hypot(next.x - x, next.y - y) * press.scale > 1
        if (isApart && points.length < MAX_RECORDED) points.push(pair(next))
      }
      draw()
    },
    end: () => finishFreehand(press, design.getState().closesPaths),
    cancel: () => design.changeSketch({ drawn: null }),
  }
}

/** Draws a straight line from the start to the end of the drag. */
export const straight: Tool = (press) => {
  const { design } = press.studio
  const from = snapped(press, press)
  return {
    move(to) {
      const end = snapped(press, to)
      const kept = to.shift ? straighten(from, end) : end
      design.changeSketch({ drawn: line([pair(from), pair(kept)]) })
    },
    end: () => finishFreehand(press, false),
    cancel: () => design.changeSketch({ drawn: null }),
  }
}

/** How far the simplified line may be away from the drawn one, in screen pixels. */
const TOLERANCE = 0.75

function finishFreehand({ studio }: Press, closed: boolean): void {
  const open = studio.design.getState()
  const tolerance = TOLERANCE / Math.max(0.01, scaleOf(open))
  const points = open.drawn?.points ?? []
  studio.design.changeSketch({ drawn: null })
  finish(studio, createFreehandPath(points, closed, DRAWN_COLOUR, tolerance), closed)
}

/** Turns the points that were placed with the pen into an object. */
export function finishPenPath(studio: Press['studio']): void {
  const { drawn, closesPaths } = studio.design.getState()
  const { points, handles } = drawn ?? line([])
  finish(studio, createPenPath(points, handles, closesPaths), closesPaths)
}

export const canFinishPenPath = (points: number, closes: boolean): boolean =>
  points >= leastPoints(closes)

function finish(
  { design, toast }: Press['studio'],
  path: PathElement | null,
  closed: boolean,
): void {
  const open = design.getState()
  if (open.readOnly || (shownPage(open)?.elements.length ?? 0) >= LIMITS.elements) return
  if (!path) {
    const places = closed
      ? 'Place at least three points to close a shape.'
      : 'Place at least two points for a line.'
    toast(places, 'info')
    return
  }
  addObjects(design, [path])
  design.pickTool('select')
}

/** Removes the last point that was placed with the pen. */
export function removeLastPoint({ design }: Pick<Press['studio'], 'design'>): void {
  const { drawn } = design.getState()
  if (!drawn) return
  const [points, handles] = [drawn.points.slice(0, -1), drawn.handles.slice(0, -1)]
  design.changeSketch({ drawn: points.length > 0 ? { points, handles } : null })
}
