import type { ChatState } from '../../chat/index.ts'

/** What lies inside the conversation's column, at its right edge. */
export type SideTool = NonNullable<ChatState['sidePanel']>

interface Facts extends Pick<ChatState, 'view' | 'sidePanel'> {
  hasThread: boolean
  hasProject: boolean
  isNarrowWindow: boolean
  columnWidth: number
  /** What the user has dragged the panel to. */
  width: number
}

export interface SideLayout {
  open: SideTool | null
  width: number
  /** It covers the column. */
  isNarrow: boolean
  /** How far the conversation moves aside. */
  offset: number
  /** The conversation slides out, so that the workbench has the column to itself. */
  isChatAway: boolean
}

/** The least that is left of the conversation beside a panel, and of a panel beside it. */
const MIN_CHAT = 360
const MIN_PANEL = 320
/** The workbench has more to show: it takes the column to itself earlier. */
export const NARROW_FOR_WORKBENCH = 760

export function sideLayout(facts: Facts): SideLayout {
  const open = openTool(facts)
  const { columnWidth, isNarrowWindow, sidePanel } = facts
  const least = open === 'workbench' ? NARROW_FOR_WORKBENCH : MIN_CHAT + MIN_PANEL
  const width = Math.min(facts.width, Math.max(MIN_PANEL, columnWidth - MIN_CHAT))
  const isNarrow = isNarrowWindow || columnWidth < least
  return {
    open,
    width,
    isNarrow,
    offset: open && !isNarrow ? width : 0,
    isChatAway: isNarrow && open !== null && sidePanel === 'workbench',
  }
}

/** In a project the workbench is a section of the project's panel. */
function openTool({ view, hasThread, hasProject, sidePanel }: Facts): SideTool | null {
  if (view !== 'chat') return null
  if (sidePanel === 'deep_research') return sidePanel
  if (!sidePanel || !hasThread) return null
  if (hasProject) return 'project_context'
  return sidePanel === 'workbench' ? sidePanel : null
}
