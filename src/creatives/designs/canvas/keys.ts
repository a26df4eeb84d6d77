import type { KeyboardEvent } from 'react'
import { letterOf } from '../../../lib/keys.ts'
import type { Point } from '../../geometry/boxes.ts'
import type { Studio } from '../../panel/useStudio.ts'
import { isBehindDialog } from '../editor/useEditorKeys.ts'
import {
  canChangeSelection,
  deleteSelection,
  duplicateSelection,
  moveSelection,
  selectAll,
  toggleLetters,
} from './actions.ts'
import { finishPenPath, removeLastPoint } from './drawing.ts'

type CanvasContext = Pick<Studio, 'design' | 'toast'>
type Act = (studio: CanvasContext) => void

/** Shortcuts with Ctrl or Cmd. */
const WITH_CTRL: Record<string, Act> = {
  b: ({ design }) => toggleLetters(design, 'bold'),
  i: ({ design }) => toggleLetters(design, 'italic'),
  u: ({ design }) => toggleLetters(design, 'underline'),
  d: duplicateSelection,
  a: ({ design }) => selectAll(design),
}

const ARROWS: Record<string, Point> = {
  ArrowLeft: { x: -1, y: 0 },
  ArrowRight: { x: 1, y: 0 },
  ArrowUp: { x: 0, y: -1 },
  ArrowDown: { x: 0, y: 1 },
}

/** Keyboard shortcuts only work on the canvas while it has the focus and no dialog is open. */
export const hasCanvasFocus = (svg: SVGElement | null): svg is SVGElement =>
  svg !== null && document.activeElement === svg && !isBehindDialog(svg)

/**
 * Handles a key on the canvas. Keys that do nothing here are left to the shortcuts of the editor.
 */
export function pressKey(studio: CanvasContext, event: KeyboardEvent<SVGSVGElement>): void {
  const { design } = studio
  const open = design.getState()
  if (event.altKey || open.readOnly) return
  if (!hasCanvasFocus(event.currentTarget)) return
  const act = actOf(studio, event)
  if (!act) return
  event.preventDefault()
  event.stopPropagation()
  act(studio)
}

function actOf({ design }: CanvasContext, event: KeyboardEvent): Act | null {
  const { key, shiftKey, repeat } = event
  const open = design.getState()
  const once = (act: Act | undefined): Act | null => (act && repeat ? NOTHING : (act ?? null))
  if (open.gesture) return key === 'Escape' ? once(cancelGesture) : null
  if (event.ctrlKey || event.metaKey) {
    const isForObjects = open.tool === 'select' && !shiftKey
    return once(isForObjects ? WITH_CTRL[letterOf(event)] : undefined)
  }
  if (open.tool !== 'select') {
    if (key === 'Escape') return once(cancelGesture)
    if (open.tool !== 'pen') return null
    if (key === 'Enter') return once(finishPenPath)
    return key === 'Backspace' ? removeLastPoint : null
  }
  const arrow = ARROWS[key]
  if (arrow) return canChangeSelection(open) ? nudge(arrow, event) : null
  if (key === 'Escape') return canChangeSelection(open) ? once(removeSelected) : null
  return key === 'Delete' || key === 'Backspace' ? once(removeSelected) : null
}

const NOTHING: Act = () => {}

const removeSelected: Act = ({ design }) => deleteSelection(design)

/** Cancels the current gesture or an unfinished path, and selects the default tool. */
const cancelGesture: Act = ({ design }) => {
  design.cancelGesture()
  design.pickTool('select')
}

let heldSince = 0

/** All moves while an arrow key is held are undone in one step. */
function nudge({ x, y }: Point, { shiftKey, repeat, timeStamp }: KeyboardEvent): Act {
  if (!repeat) heldSince = timeStamp
  const far = shiftKey ? 10 : 1
  return ({ design }) => moveSelection(design, { x: x * far, y: y * far }, `move ${heldSince}`)
}
