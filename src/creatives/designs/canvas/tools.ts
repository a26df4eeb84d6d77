import type { CanvasTool } from '../session/createDesignSession.ts'
import { freehand, pen, straight } from './drawing.ts'
import { pressGuide } from './guides.ts'
import { pathPoints } from './pathPoints.ts'
import type { Drag, Press, Tool } from './press.ts'
import { selecting } from './selecting.ts'
import { hand, magnifier } from './view.ts'

const TOOLS: Record<CanvasTool, Tool> = {
  select: selecting,
  hand,
  pen,
  freehand,
  line: straight,
  zoom: magnifier,
  points: pathPoints,
}

/**
 * Passes a press on to a guide or to the current tool. Guides have priority, except over the tools
 * that only change the view.
 */
export function pressCanvas(press: Press): Drag | null {
  const { tool } = press.studio.design.getState()
  const isOnRuler = press.target.closest('[data-ruler]') !== null
  const guide = tool === 'hand' || (tool === 'zoom' && !isOnRuler) ? undefined : pressGuide(press)
  return guide === undefined ? TOOLS[tool](press) : guide
}
