import type { ComponentType } from 'react'
import type { StoreApi } from 'zustand/vanilla'
import type { PanelNotes, PanelProps, RegisteredPanel, TargetOf } from '../../kit/panels/index.ts'
import { isShallowEqual } from '../../lib/isShallowEqual.ts'
import type { PanelId } from '../../lib/panels.ts'

/** State of a panel. Includes what the panel itself reports (`PanelNotes`), such as its `widthKey`. */
export interface PanelState extends PanelNotes {
  isOpen: boolean
  /** Whether the panel is about to open, as soon as the closing ones have slid out. */
  isOpening: boolean
  /**
   * Whether the panel stays mounted while it is closed, because another panel can lead back to it.
   */
  isKeptForBack: boolean
  saveAfterClosing: SaveAfterClosing
  /** Increases each time the panel is reset, which remounts it. */
  resetCount: number
  /** What the panel was last opened with, such as the id of a record. */
  target: object
  /** Increases each time the panel opens. */
  openCount: number
  /** Increases each time the open panel is brought to the front. */
  raiseCount: number
  code: PanelCode
}

/**
 * A save that was still pending when the panel was closed. If it fails, the panel reopens.
 *
 * - `running`: the panel stays mounted until the save has ended.
 * - `delaysReopening`: the user has reopened the panel. A skeleton covers it until the save has
 *   ended.
 */
type SaveAfterClosing = 'none' | 'running' | 'delaysReopening'

/** State of the panel's code, which isn't loaded until the panel is needed. */
type PanelCode =
  | { status: 'absent' | 'loading' }
  | { status: 'failed'; failure: unknown }
  | { status: 'ready'; Panel: ComponentType<PanelProps> }

export type PanelStates = Readonly<Partial<Record<PanelId, PanelState>>>

export const isPanelVisible = (state?: PanelState) =>
  state?.isOpen === true && state.saveAfterClosing !== 'delaysReopening'

export const createInitialPanelState = ({
  id,
  defaultTarget = {},
  widthKey = id,
}: RegisteredPanel): PanelState => ({
  isOpen: false,
  isOpening: false,
  isKeptForBack: false,
  saveAfterClosing: 'none',
  resetCount: 0,
  target: defaultTarget,
  openCount: 0,
  raiseCount: 0,
  widthKey,
  code: { status: 'absent' },
})

/** Changes the state of a panel. Does nothing if the panel isn't registered. */
export function changePanelState(
  panels: StoreApi<PanelStates>,
  id: PanelId,
  changes: Partial<PanelState>,
): void {
  const state = panels.getState()[id]
  if (!state) return
  const nextState = { ...state, ...changes }
  // Skip updates that change nothing: opening a panel closes all others, and most of them are
  // closed already.
  if (!isShallowEqual(state, nextState)) panels.setState({ [id]: nextState })
}

/** Returns what a panel was last opened with, such as the id of a record. */
export const getPanelTarget = <Id extends PanelId>(panels: PanelStates, id: Id) =>
  panels[id]?.target as Partial<TargetOf<Id>> | undefined
