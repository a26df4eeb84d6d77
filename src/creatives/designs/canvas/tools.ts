import type { CanvasTool } from '../session/designState.ts'
import { freehandTool, penTool, lineTool } from './drawing.ts'
import { getPressedGuide, getPressedRuler, guideTool } from './guides.ts'
import { pathPointTool } from './pathPoints.ts'
import type { Drag, Press, Tool } from './press.ts'
import { selectTool } from './selecting.ts'
import { handTool, zoomTool } from './panAndZoomTools.ts'

const TOOLS: Record<CanvasTool, Tool> = {
  select: selectTool,
  hand: handTool,
  pen: penTool,
  freehand: freehandTool,
  line: lineTool,
  zoom: zoomTool,
  points: pathPointTool,
}

/** Starts the current tool, or the one for guides if the pointer is on a guide or ruler. */
export function startCanvasDrag(press: Press): Drag | null {
  const { tool } = press.studio.design.getState()
  const isOnRuler = getPressedRuler(press) !== undefined
  const isOnGuide = getPressedGuide(press) !== undefined
  // The hand pans the page even if it is on a guide or ruler. The magnifier only ignores guides.
  const shouldUseGuideTool = tool !== 'hand' && (isOnRuler || (isOnGuide && tool !== 'zoom'))
  return shouldUseGuideTool ? guideTool(press) : TOOLS[tool](press)
}
