import type { CanvasTool } from '../session/designState.ts'
import { freehandTool, penTool, lineTool } from './drawing.ts'
import { startGuideDrag } from './guides.ts'
import { pathPointTool } from './pathPoints.ts'
import type { Drag, Press, Tool } from './press.ts'
import { selectTool } from './selecting.ts'
import { handTool, zoomTool } from './view.ts'

const TOOLS: Record<CanvasTool, Tool> = {
  select: selectTool,
  hand: handTool,
  pen: penTool,
  freehand: freehandTool,
  line: lineTool,
  zoom: zoomTool,
  points: pathPointTool,
}

/**
 * Starts dragging the guide under the pointer, or a new one if the pointer is on a ruler. Otherwise
 * starts the current tool. Tools that only change the view ignore guides.
 */
export function startCanvasDrag(press: Press): Drag | null {
  const { tool } = press.studio.design.getState()
  const isOnRuler = press.target.closest('[data-ruler]') !== null
  const guide =
    tool === 'hand' || (tool === 'zoom' && !isOnRuler) ? undefined : startGuideDrag(press)
  return guide === undefined ? TOOLS[tool](press) : guide
}
