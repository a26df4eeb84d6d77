import type { ChatState } from '../../chat/index.ts'

/** A tool that opens beside the conversation, at its right edge, such as the workbench. */
export type SideTool = NonNullable<ChatState['sidePanel']>

interface SideLayoutInput extends Pick<ChatState, 'view' | 'sidePanel'> {
  hasThread: boolean
  hasProject: boolean
  isNarrowWindow: boolean
  columnWidth: number
  /** Width of the side panel that the user has set by dragging. */
  width: number
}

export interface SideLayout {
  open: SideTool | null
  width: number
  /** Whether the tool covers the conversation, because there is no room for both side by side. */
  isNarrow: boolean
  /**
   * Width in pixels that the conversation loses to the open tool. 0 if the tool covers the
   * conversation instead.
   */
  offset: number
  /**
   * Whether the conversation slides out of view, so that the workbench can use the whole column.
   */
  isChatHidden: boolean
}

/** Minimum widths of the conversation beside a panel, and of the panel itself. */
const MIN_CHAT = 360
const MIN_PANEL = 320
/**
 * The workbench needs more room than other tools: in a column narrower than this, it covers the
 * conversation.
 */
export const NARROW_FOR_WORKBENCH = 760

export function getSidePanelLayout(input: SideLayoutInput): SideLayout {
  const open = getOpenSideTool(input)
  const { columnWidth, isNarrowWindow, sidePanel } = input
  const minColumnWidth = open === 'workbench' ? NARROW_FOR_WORKBENCH : MIN_CHAT + MIN_PANEL
  const width = Math.min(input.width, Math.max(MIN_PANEL, columnWidth - MIN_CHAT))
  const isNarrow = isNarrowWindow || columnWidth < minColumnWidth
  return {
    open,
    width,
    isNarrow,
    offset: open && !isNarrow ? width : 0,
    isChatHidden: isNarrow && open !== null && sidePanel === 'workbench',
  }
}

/**
 * Returns the tool that is open beside the conversation. In projects, the workbench is a section of
 * the project's panel.
 */
function getOpenSideTool({
  view,
  hasThread,
  hasProject,
  sidePanel,
}: SideLayoutInput): SideTool | null {
  if (view !== 'chat') return null
  if (sidePanel === 'deep_research') return sidePanel
  if (!sidePanel || !hasThread) return null
  if (hasProject) return 'project_context'
  return sidePanel === 'workbench' ? sidePanel : null
}
