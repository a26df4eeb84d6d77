import { useEffect, useLayoutEffect, useState, type RefObject } from 'react'
import { getScrollPositionRestorer } from '../../kit/context/index.ts'
import { bringElementToFront, makeCoveredElementsInert } from '../../kit/ui/index.ts'

type PanelRef = RefObject<HTMLElement | null>

/** Matches all panels, and the view for voice messages on phones. */
const SIDE_PANELS = '[data-qv-at-side]'
/** Matches the panels that are open or sliding out, but not those that are hidden. */
const VISIBLE_PANELS = '.qv-slide-panel:not([data-kept])'

interface PanelStacking {
  isOpen: boolean
  /** The panel moves to the front each time this number increases. */
  raiseCount: number | undefined
  /**
   * Whether the panel can open without an action of the user. If so, it doesn't cover the panel
   * that has the focus.
   */
  opensAutomatically: boolean
}

/** Brings the panel to the front when it opens. */
export function useBringToFront(
  frameRef: PanelRef,
  { isOpen, raiseCount, opensAutomatically }: PanelStacking,
) {
  useLayoutEffect(() => {
    const isPanelFocused = document.activeElement?.closest(SIDE_PANELS) != null
    const wouldCoverFocusedPanel = opensAutomatically && isPanelFocused
    if (isOpen && frameRef.current && !wouldCoverFocusedPanel) bringElementToFront(frameRef.current)
  }, [frameRef, isOpen, opensAutomatically, raiseCount])
}

/**
 * Opens a full-width panel without an animation if another panel is visible. Otherwise, the page
 * would be visible between the two for a moment.
 */
export function useSkipAnimationBetweenPanels(frameRef: PanelRef, isOpen: boolean) {
  useLayoutEffect(() => {
    const hasOtherPanel = isOpen && document.querySelectorAll(VISIBLE_PANELS).length > 1
    frameRef.current?.toggleAttribute('data-at-once', hasOtherPanel)
  }, [frameRef, isOpen])
}

export function useMakeCoveredElementsInert(frameRef: PanelRef, isShown: boolean) {
  useLayoutEffect(() => {
    if (!isShown || !frameRef.current) return undefined
    const undo = makeCoveredElementsInert(frameRef.current)
    return undo
  }, [frameRef, isShown])
}

/** Remembers the scroll positions when a panel closes but stays mounted, until it reopens. */
export function useKeepScrollPositionsWhileClosed(frameRef: PanelRef, isClosedButMounted: boolean) {
  useLayoutEffect(() => {
    // The positions can only be read while the panel is visible. A panel that has just closed still
    // is, because it's sliding out.
    if (!isClosedButMounted || !frameRef.current?.matches(VISIBLE_PANELS)) return undefined
    const restoreScrollPositions = getScrollPositionRestorer(frameRef.current)
    // React calls this when the panel reopens.
    return restoreScrollPositions
  }, [frameRef, isClosedButMounted])
}

/** Returns whether a modal dialog was open in the panel when it closed. */
export function useWasClosedWithDialog(frameRef: PanelRef, isOpen: boolean): boolean {
  const [wasClosedWithDialog, setClosedWithDialog] = useState(false)
  useEffect(() => {
    setClosedWithDialog(!isOpen && Boolean(frameRef.current?.querySelector('dialog[open]')))
  }, [frameRef, isOpen])
  return wasClosedWithDialog
}
