import type { DesignElement } from '../../document/records.ts'
import {
  elementsBounds,
  middleOf,
  selectionBounds,
  rotatePoint,
  type Box,
} from '../../geometry/boxes.ts'
import { editorSettings } from '../../geometry/guides.ts'
import { useDesign } from '../../panel/useStudio.ts'
import { scaleOf, type OpenDesign } from '../session/createDesignSession.ts'
import { selectedObjects, shownPage } from '../session/objects.ts'
import { Grip, MarkLine, MARKS } from './marks.tsx'

/**
 * Half the size of a corner handle, in screen pixels. The rotation handle is five times as far
 * above the frame.
 */
const HANDLE = 5

/**
 * Objects below this size, in screen pixels, have their handles outside the frame. Otherwise the
 * handles would cover the object, and it couldn't be dragged.
 */
const SMALL = 6 * HANDLE

const CORNERS = [
  { name: 'nw', across: 0, down: 0, cursor: 'nwse-resize' },
  { name: 'ne', across: 1, down: 0, cursor: 'nesw-resize' },
  { name: 'sw', across: 0, down: 1, cursor: 'nesw-resize' },
  { name: 'se', across: 1, down: 1, cursor: 'nwse-resize' },
] as const

/** The frame around the selected objects, with its handles. */
export function SelectionFrame() {
  const scale = useDesign(scaleOf)
  const objects = useDesign((open) =>
    open.tool === 'select' && !open.readOnly
      ? selectedObjects(open).map((object) => open.live.get(object.id) ?? object)
      : [],
  )
  const turnsInside = useDesign(lacksRoomAbove)
  if (objects.length === 0) return null
  const { box, rotation } = frameOf(objects)
  const { x, y, width, height } = box
  const middle = middleOf(box)
  const gap = Math.max(width, height) * scale < SMALL ? HANDLE / scale : 0
  const stem = ((turnsInside ? 5 : -5) * HANDLE) / scale
  return (
    <g data-selection="" transform={`rotate(${rotation} ${middle.x} ${middle.y})`}>
      <MarkLine d={`M${x} ${y}h${width}v${height}h${-width}z`} colour={MARKS.selection} />
      {!objects.some(({ locked }) => locked) && (
        <>
          <MarkLine d={`M${middle.x} ${y}v${stem}`} colour={MARKS.selection} />
          <Grip
            data-handle="rotate"
            cursor="grab"
            x={middle.x}
            y={y + stem}
            size={HANDLE * 1.3}
            scale={scale}
            colour={MARKS.selection}
            isRound
          />
          {CORNERS.map(({ name, across, down, cursor }) => (
            <Grip
              key={name}
              data-handle={name}
              cursor={cursor}
              x={x + across * width + (across * 2 - 1) * gap}
              y={y + down * height + (down * 2 - 1) * gap}
              away={[across * 2 - 1, down * 2 - 1]}
              size={HANDLE}
              scale={scale}
              colour={MARKS.selection}
            />
          ))}
        </>
      )}
    </g>
  )
}

function frameOf(objects: readonly DesignElement[]): { box: Box; rotation: number } {
  const [only, ...others] = objects
  return others.length > 0
    ? { box: elementsBounds(objects), rotation: 0 }
    : { box: selectionBounds(objects), rotation: only?.rotation ?? 0 }
}

/** Space above a page that fits into the canvas, in screen pixels: its margin and its ruler. */
const ABOVE = { margin: 16, ruler: 24 }

/**
 * Whether the rotation handle would be out of reach above the canvas. This doesn't change during a
 * drag, so that the handle doesn't jump.
 */
function lacksRoomAbove(open: OpenDesign): boolean {
  const page = shownPage(open)
  const objects = selectedObjects(open)
  if (!page || objects.length === 0) return false
  const { box, rotation } = frameOf(objects)
  const top = { x: box.x + box.width / 2, y: box.y - (5 * HANDLE) / scaleOf(open) }
  const room = ABOVE.margin + (editorSettings(page).rulers ? ABOVE.ruler : 0)
  return rotatePoint(top, middleOf(box), rotation).y * scaleOf(open) - HANDLE * 1.3 < -room
}
