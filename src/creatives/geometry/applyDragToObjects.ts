import { RANGES } from '../document/limits.ts'
import { clearTextLayout } from '../document/pages.ts'
import type { DesignElement, DesignPage } from '../document/records.ts'
import { scaleElements } from './scaleElements.ts'
import {
  clamp,
  elementsBounds,
  getCenter,
  selectionBounds,
  rotatePoint,
  type Box,
  type Point,
} from './boxes.ts'
import { editorSettings, getGuidePositions, nearestSnapDelta, SNAP_DISTANCE } from './guides.ts'

type Corner = 'nw' | 'ne' | 'sw' | 'se'
export type DragMode = 'move' | 'rotate' | Corner

/**
 * The state at the start of dragging objects on the canvas. Each movement is calculated from this
 * state, not from the previous movement.
 */
export interface SelectionDrag {
  page: DesignPage
  /** The dragged objects, as they were at the start of the drag. */
  objects: readonly DesignElement[]
  mode: DragMode
  from: Point
  /** Zoom of the canvas, as screen pixels for each pixel of the page. */
  scale: number
  /**
   * Whether dragged objects snap to the page and to other objects. Snapping to guides is a separate
   * setting of the page.
   */
  snapsToObjects: boolean
}

export interface DragKeys {
  /** Whether Shift is pressed. It keeps the proportions when resizing, and rotates in steps. */
  shift?: boolean
  /** Whether Alt is pressed, which turns off snapping. */
  alt?: boolean
}

/**
 * Returns the objects as they are moved, resized or rotated when the dragged pointer is at position
 * `to` on the page.
 */
export function applyDragToObjects(
  drag: SelectionDrag,
  to: Point,
  keys: DragKeys = {},
): readonly DesignElement[] {
  const { objects, mode, from } = drag
  const delta = { x: to.x - from.x, y: to.y - from.y }
  const [firstObject, ...others] = objects
  if (!firstObject) return objects
  // The frame around a single object rotates with it, so its box ignores the rotation.
  const box = others.length > 0 ? elementsBounds(objects) : selectionBounds(objects)
  if (mode === 'rotate') return rotateObjects(objects, getCenter(box), from, to, keys.shift)
  if (mode === 'move') return moveObjects(objects, getSnappedMoveDelta(drag, box, delta, keys))
  if (others.length > 0) return scaleObjectsFromCorner(objects, box, mode, delta)
  // A corner only ends up exactly at a guide if it can move freely along the axes of the page.
  const canSnap = !keys.shift && !firstObject.rotation
  const cornerDelta = canSnap ? getSnappedCornerDelta(drag, box, mode, delta, keys) : delta
  return [resizeObject(firstObject, mode, cornerDelta, keys.shift)]
}

/** Moves objects, but not beyond the positions that a design allows. */
const moveObjects = (
  objects: readonly DesignElement[],
  { x, y }: Point,
): readonly DesignElement[] =>
  x === 0 && y === 0 ? objects : objects.map((o) => moveObject(o, { x, y }))

export const moveObject = <Element extends DesignElement>(
  object: Element,
  delta: Point,
): Element => ({
  ...object,
  x: clamp(object.x + delta.x, RANGES.position),
  y: clamp(object.y + delta.y, RANGES.position),
})

function getSnappedMoveDelta(
  drag: SelectionDrag,
  box: Box,
  delta: Point,
  { alt }: DragKeys,
): Point {
  const { page, objects, scale, snapsToObjects } = drag
  const { snap: snapsToGuides } = editorSettings(page)
  if (alt || !(snapsToObjects || snapsToGuides)) return delta
  const dragged = new Set(objects.map(({ id }) => id))
  const otherObjects = page.elements.filter(({ id }) => !dragged.has(id))
  const getSnappedDelta = (axis: 'x' | 'y', side: 'width' | 'height') => {
    const getEdgeAndCenterPositions = (bounds: Box) => [
      bounds[axis],
      bounds[axis] + bounds[side] / 2,
      bounds[axis] + bounds[side],
    ]
    const targets = [
      ...(snapsToObjects
        ? [0, page[side] / 2, page[side], ...otherObjects.flatMap(getEdgeAndCenterPositions)]
        : []),
      ...(snapsToGuides ? getGuidePositions(page, axis) : []),
    ]
    const moved = getEdgeAndCenterPositions({ ...box, [axis]: box[axis] + delta[axis] })
    return delta[axis] + nearestSnapDelta(targets, moved, SNAP_DISTANCE / scale)
  }
  return { x: getSnappedDelta('x', 'width'), y: getSnappedDelta('y', 'height') }
}

const isRightCorner = (corner: Corner) => corner.endsWith('e')
const isBottomCorner = (corner: Corner) => corner.startsWith('s')

function getSnappedCornerDelta(
  { page, scale }: SelectionDrag,
  box: Box,
  corner: Corner,
  delta: Point,
  { alt }: DragKeys,
): Point {
  if (alt || !editorSettings(page).snap) return delta
  const x = box.x + (isRightCorner(corner) ? box.width : 0) + delta.x
  const y = box.y + (isBottomCorner(corner) ? box.height : 0) + delta.y
  const reach = SNAP_DISTANCE / scale
  return {
    x: delta.x + nearestSnapDelta(getGuidePositions(page, 'x'), [x], reach),
    y: delta.y + nearestSnapDelta(getGuidePositions(page, 'y'), [y], reach),
  }
}

/** Scales several objects together, depending on the pointer's movement along their diagonal. */
function scaleObjectsFromCorner(
  objects: readonly DesignElement[],
  { x, y, width, height }: Box,
  corner: Corner,
  delta: Point,
): readonly DesignElement[] {
  const across = isRightCorner(corner) ? width : -width
  const down = isBottomCorner(corner) ? height : -height
  const anchor = {
    x: isRightCorner(corner) ? x : x + width,
    y: isBottomCorner(corner) ? y : y + height,
  }
  const factor = 1 + (delta.x * across + delta.y * down) / (across ** 2 + down ** 2 || 1)
  return scaleElements(objects, anchor, factor)
}

const TURN_STEP = 15

function rotateObjects(
  objects: readonly DesignElement[],
  center: Point,
  from: Point,
  to: Point,
  inSteps = false,
): readonly DesignElement[] {
  const getAngleFromCenter = ({ x, y }: Point) =>
    (Math.atan2(y - center.y, x - center.x) * 180) / Math.PI
  const turned = getAngleFromCenter(to) - getAngleFromCenter(from)
  const degrees = inSteps ? Math.round(turned / TURN_STEP) * TURN_STEP : turned
  return objects.map((object) => {
    const middle = rotatePoint(getCenter(object), center, degrees)
    return {
      ...object,
      x: clamp(middle.x - object.width / 2, RANGES.position),
      y: clamp(middle.y - object.height / 2, RANGES.position),
      rotation: normalizeAngle((object.rotation ?? 0) + degrees),
    }
  })
}

/** Converts an angle to the range from -180 to 180 degrees. */
const normalizeAngle = (degrees: number): number => ((((degrees + 180) % 360) + 360) % 360) - 180

/**
 * Resizes an object by one corner. The opposite corner stays in place, even if the object is
 * rotated.
 */
function resizeObject(
  object: DesignElement,
  corner: Corner,
  delta: Point,
  keepsProportions = false,
): DesignElement {
  const { rotation = 0 } = object
  // The pointer's movement, converted from the axes of the page to the sides of the rotated object.
  const localDelta = rotatePoint(delta, { x: 0, y: 0 }, -rotation)
  const xSign = isRightCorner(corner) ? 1 : -1
  const ySign = isBottomCorner(corner) ? 1 : -1
  let width = clamp(object.width + xSign * localDelta.x, RANGES.size)
  let height = clamp(object.height + ySign * localDelta.y, RANGES.size)
  if (keepsProportions) {
    const factor = clamp(
      Math.max(width / object.width, height / object.height),
      getAllowedScaleRange(object),
    )
    width = object.width * factor
    height = object.height * factor
  }
  // Move the center of the object, so that the opposite corner stays in place. The distance is
  // calculated along the sides of the object, and then converted to the axes of the page.
  const localShift = {
    x: (xSign * (width - object.width)) / 2,
    y: (ySign * (height - object.height)) / 2,
  }
  const shift = rotatePoint(localShift, { x: 0, y: 0 }, rotation)
  return clearTextLayout({
    ...object,
    x: object.x + (object.width - width) / 2 + shift.x,
    y: object.y + (object.height - height) / 2 + shift.y,
    width,
    height,
  })
}

/** Returns the smallest and the largest factor by which the object can be scaled. */
const getAllowedScaleRange = ({ width, height }: Box): [number, number] => {
  const [least, most] = RANGES.size
  return [least / Math.min(width, height), most / Math.max(width, height)]
}
