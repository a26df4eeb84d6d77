import type { KeyboardEvent } from 'react'
import { getKeyLetter } from '../../../lib/keys.ts'
import type { Point } from '../../geometry/boxes.ts'
import type { Studio } from '../../panel/useStudio.ts'
import { isBehindDialog } from '../editor/useEditorShortcuts.ts'
import {
  canEditSelectedObjects,
  deleteSelectedObjects,
  duplicateSelectedObjects,
  moveSelectedObjects,
  selectAllObjects,
  toggleTextStyle,
} from './actions.ts'
import { finishPenPath, removeLastDrawnPoint } from './drawing.ts'

type CanvasContext = Pick<Studio, 'design' | 'toast'>
type KeyAction = (studio: CanvasContext) => void

/** Keyboard shortcuts of the canvas that are pressed together with Ctrl or Cmd. */
const CTRL_SHORTCUTS: Record<string, KeyAction> = {
  b: ({ design }) => toggleTextStyle(design, 'bold'),
  i: ({ design }) => toggleTextStyle(design, 'italic'),
  u: ({ design }) => toggleTextStyle(design, 'underline'),
  d: duplicateSelectedObjects,
  a: ({ design }) => selectAllObjects(design),
}

const ARROWS: Record<string, Point> = {
  ArrowLeft: { x: -1, y: 0 },
  ArrowRight: { x: 1, y: 0 },
  ArrowUp: { x: 0, y: -1 },
  ArrowDown: { x: 0, y: 1 },
}

/**
 * Returns whether the canvas has the focus and no dialog is open. Otherwise its keyboard shortcuts
 * are off.
 */
export const hasCanvasFocus = (svg: SVGElement | null): svg is SVGElement =>
  svg !== null && document.activeElement === svg && !isBehindDialog(svg)

/**
 * Handles a key on the canvas. Keys without a function here bubble up to the shortcuts of the
 * editor.
 */
export function handleCanvasKeyDown(
  studio: CanvasContext,
  event: KeyboardEvent<SVGSVGElement>,
): void {
  const { design } = studio
  const state = design.getState()
  if (event.altKey || state.readOnly) return
  if (!hasCanvasFocus(event.currentTarget)) return
  const action = findCanvasKeyAction(studio, event)
  if (!action) return
  event.preventDefault()
  event.stopPropagation()
  action(studio)
}

/** Returns null for keys that the editor handles. */
function findCanvasKeyAction({ design }: CanvasContext, event: KeyboardEvent): KeyAction | null {
  const { key, shiftKey, repeat } = event
  const state = design.getState()
  // While a key is held down, the action only runs once. The repeated events still count as handled,
  // so that they don't trigger a shortcut of the editor.
  const ignoreKeyRepeat = (action: KeyAction): KeyAction => (repeat ? NO_ACTION : action)
  if (state.gesture) return key === 'Escape' ? ignoreKeyRepeat(cancelGesture) : null
  if (event.ctrlKey || event.metaKey) {
    const isForObjects = state.tool === 'select' && !shiftKey
    const shortcut = isForObjects ? CTRL_SHORTCUTS[getKeyLetter(event)] : undefined
    return shortcut ? ignoreKeyRepeat(shortcut) : null
  }
  if (state.tool !== 'select') {
    if (key === 'Escape') return ignoreKeyRepeat(cancelGesture)
    if (state.tool !== 'pen') return null
    if (key === 'Enter') return ignoreKeyRepeat(finishPenPath)
    return key === 'Backspace' ? removeLastDrawnPoint : null
  }
  const arrow = ARROWS[key]
  if (arrow) return canEditSelectedObjects(state) ? getNudgeAction(arrow, event) : null
  // Escape also deletes the selected objects. If there is nothing to delete, the editor handles it.
  if (key === 'Escape')
    return canEditSelectedObjects(state) ? ignoreKeyRepeat(removeSelected) : null
  return key === 'Delete' || key === 'Backspace' ? ignoreKeyRepeat(removeSelected) : null
}

const NO_ACTION: KeyAction = () => {}

const removeSelected: KeyAction = ({ design }) => deleteSelectedObjects(design)

/** Cancels the current gesture or an unfinished path, and switches to the "Select" tool. */
const cancelGesture: KeyAction = ({ design }) => {
  design.cancelGesture()
  design.pickTool('select')
}

let keyDownTime = 0

/**
 * Returns an action that moves the selected objects in the direction of an arrow key. All moves
 * while the key is held down are undone in one step.
 */
function getNudgeAction(
  { x, y }: Point,
  { shiftKey, repeat, timeStamp }: KeyboardEvent,
): KeyAction {
  if (!repeat) keyDownTime = timeStamp
  const distance = shiftKey ? 10 : 1
  return ({ design }) =>
    moveSelectedObjects(
      design,
      { x: x * distance, y: y * distance },
      { undoStep: `move ${keyDownTime}` },
    )
}
