import type { DesignElement } from '../../document/records.ts'
import {
  elementsBounds,
  getCenter,
  selectionBounds,
  rotatePoint,
  type Box,
} from '../../geometry/boxes.ts'
import { editorSettings } from '../../geometry/guides.ts'
import { useOpenDesignState } from '../../panel/useStudio.ts'
import { getCanvasScale } from '../session/createDesignSession.ts'
import type { OpenDesign } from '../session/designState.ts'
import { getSelectedObjects, getCurrentPage } from '../session/objects.ts'
import { DragHandle, MarkLine, MARK_COLORS } from './marks.tsx'

/** Half the size of a corner handle of the selection frame, in screen pixels. */
const HANDLE_RADIUS = 5

/** Radius of the round rotation handle, in screen pixels. */
const ROTATE_HANDLE_RADIUS = 1.3 * HANDLE_RADIUS

/** Distance between the rotation handle and the top of the frame, in screen pixels. */
const ROTATE_HANDLE_DISTANCE = 5 * HANDLE_RADIUS

/**
 * Objects below this size, in screen pixels, have their handles outside the frame. Otherwise the
 * handles would cover the object, and it couldn't be dragged.
 */
const SMALL_OBJECT_SIZE = 6 * HANDLE_RADIUS

/**
 * The corners of the selection frame. `position` is in fractions of the frame's width and height.
 * `outward` is the direction away from the frame.
 */
const CORNERS = [
  { name: 'nw', position: [0, 0], outward: [-1, -1], cursor: 'nwse-resize' },
  { name: 'ne', position: [1, 0], outward: [1, -1], cursor: 'nesw-resize' },
  { name: 'sw', position: [0, 1], outward: [-1, 1], cursor: 'nesw-resize' },
  { name: 'se', position: [1, 1], outward: [1, 1], cursor: 'nwse-resize' },
] as const

/** The frame around the selected objects, with its handles. */
export function SelectionFrame() {
  const scale = useOpenDesignState(getCanvasScale)
  const objects = useOpenDesignState((state) =>
    state.tool === 'select' && !state.readOnly
      ? getSelectedObjects(state).map((object) => state.liveObjects.get(object.id) ?? object)
      : [],
  )
  const isRotateHandleInside = useOpenDesignState(shouldPlaceRotateHandleInside)
  if (objects.length === 0) return null
  const { box, rotation } = getSelectionFrame(objects)
  const { x, y, width, height } = box
  const middle = getCenter(box)
  const isSmall = Math.max(width, height) * scale < SMALL_OBJECT_SIZE
  const gap = isSmall ? HANDLE_RADIUS / scale : 0
  const rotateHandleOffset =
    (isRotateHandleInside ? ROTATE_HANDLE_DISTANCE : -ROTATE_HANDLE_DISTANCE) / scale
  return (
    <g data-selection="" transform={`rotate(${rotation} ${middle.x} ${middle.y})`}>
      <MarkLine d={`M${x} ${y}h${width}v${height}h${-width}z`} color={MARK_COLORS.selection} />
      {!objects.some(({ locked }) => locked) && (
        <>
          <MarkLine d={`M${middle.x} ${y}v${rotateHandleOffset}`} color={MARK_COLORS.selection} />
          <DragHandle
            data-handle="rotate"
            cursor="grab"
            x={middle.x}
            y={y + rotateHandleOffset}
            size={ROTATE_HANDLE_RADIUS}
            scale={scale}
            markColor={MARK_COLORS.selection}
            isRound
          />
          {CORNERS.map(({ name, position, outward, cursor }) => (
            <DragHandle
              key={name}
              data-handle={name}
              cursor={cursor}
              x={x + position[0] * width + outward[0] * gap}
              y={y + position[1] * height + outward[1] * gap}
              touchOffset={outward}
              size={HANDLE_RADIUS}
              scale={scale}
              markColor={MARK_COLORS.selection}
            />
          ))}
        </>
      )}
    </g>
  )
}

/** The frame of a single object rotates with it. The frame around several objects never rotates. */
function getSelectionFrame(objects: readonly DesignElement[]): { box: Box; rotation: number } {
  const [firstObject, ...others] = objects
  if (others.length > 0) return { box: elementsBounds(objects), rotation: 0 }
  // The bounds of the object without its rotation, which is applied to the whole frame.
  return { box: selectionBounds(objects), rotation: firstObject?.rotation ?? 0 }
}

/** Space between the top of the canvas and the page at the "Fit" zoom, in screen pixels. */
const SPACE_ABOVE = { margin: 16, ruler: 24 }

/**
 * Returns whether the rotation handle has to be inside the selection frame, because it would be out
 * of reach above the canvas otherwise. The result stays the same during a drag, so that the handle
 * doesn't jump: this uses the objects' stored positions, not those in `liveObjects`.
 */
function shouldPlaceRotateHandleInside(state: OpenDesign): boolean {
  const page = getCurrentPage(state)
  const objects = getSelectedObjects(state)
  if (!page || objects.length === 0) return false
  const { box, rotation } = getSelectionFrame(objects)
  const scale = getCanvasScale(state)
  const handleBeforeRotation = {
    x: box.x + box.width / 2,
    y: box.y - ROTATE_HANDLE_DISTANCE / scale,
  }
  const handle = rotatePoint(handleBeforeRotation, getCenter(box), rotation)
  const topEdgeOfHandle = handle.y * scale - ROTATE_HANDLE_RADIUS
  const availableSpace = SPACE_ABOVE.margin + (editorSettings(page).rulers ? SPACE_ABOVE.ruler : 0)
  return topEdgeOfHandle < -availableSpace
}
