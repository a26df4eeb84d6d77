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
 * starts the current tool.
 */
export function startCanvasDrag(press: Press): Drag | null {
  const { tool } = press.studio.design.getState()
  const isOnRuler = press.target.closest('[data-ruler]') !== null
  // The hand pans the page even if it is on a guide or ruler. The magnifier only ignores guides.
  const canDragGuides = tool !== 'hand' && (tool !== 'zoom' || isOnRuler)
  const guideDrag = canDragGuides ? startGuideDrag(press) : undefined
  // Null means that the pointer is on a guide or ruler, but the guides can't be changed. The tool
  // doesn't start then, either.
  if (guideDrag !== undefined) return guideDrag
  return TOOLS[tool](press)
}
