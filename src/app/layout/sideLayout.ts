import type { FrameSlots } from './slots.ts'

/** What lies inside the conversation's column, at its right edge. */
export type SideSlot = keyof Pick<FrameSlots, 'workbench' | 'projectContext' | 'deepResearch'>

interface Facts {
  view: 'chat' | 'folder' | 'project'
  hasThread: boolean
  hasProject: boolean
  sidePanel: 'workbench' | 'project_context' | 'deep_research' | null
  /** The project's panel has the workbench in it. */
  exists: (slot: SideSlot) => boolean
  isNarrowWindow: boolean
  columnWidth: number
  /** What the user has dragged the panel to. */
  width: number
}

export interface SideLayout {
  open: SideSlot | null
  width: number
  /** It covers the column. */
  isNarrow: boolean
  /** How far the conversation moves aside. */
  offset: number
  /** The conversation slides out, so that the workbench has the column to itself. */
  isChatAway: boolean
}

/** The least that is left of the conversation beside a panel, and of a panel beside it. */
const LEAST_CHAT = 360
const LEAST_PANEL = 320
/** The workbench has more to show: it takes the column to itself earlier. */
export const NARROW_FOR_WORKBENCH = 760

export function sideLayout(facts: Facts): SideLayout {
  const open = openSlot(facts)
  const { columnWidth, isNarrowWindow, sidePanel } = facts
  const least = open === 'workbench' ? NARROW_FOR_WORKBENCH : LEAST_CHAT + LEAST_PANEL
  const width = Math.min(facts.width, Math.max(LEAST_PANEL, columnWidth - LEAST_CHAT))
  const isNarrow = isNarrowWindow || columnWidth < least
  return {
    open,
    width,
    isNarrow,
    offset: open && !isNarrow ? width : 0,
    isChatAway: isNarrow && open !== null && open !== 'deepResearch' && sidePanel === 'workbench',
  }
}

/** In a project the workbench is a section of the project's panel. */
function openSlot({ view, hasThread, hasProject, sidePanel, exists }: Facts): SideSlot | null {
  if (view !== 'chat' || !sidePanel) return null
  const slot =
    sidePanel === 'deep_research' ? 'deepResearch' : hasProject ? 'projectContext' : 'workbench'
  if (sidePanel === 'project_context' && !hasProject) return null
  return exists(slot) && (hasThread || slot === 'deepResearch') ? slot : null
}
