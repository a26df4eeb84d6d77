import { use, useLayoutEffect, useRef, useState, type MouseEvent } from 'react'
import { WorkspaceContext } from '../../context/panelContexts.ts'
import { isFocusLostOrOnFallback } from '../../page/recoverLostFocus.ts'
import { createFocusRestorer } from '../../page/restoreFocus.ts'
import { findScrollContainer } from '../../page/findScrollContainer.ts'
import { createPanelLevelClickHistory, type Levels } from './levels.ts'

interface ScrollView {
  /** Identifies what the body shows. When it changes, the body scrolls to the top. */
  viewKey: string | undefined
  /** Text of the header's back link, or empty. It distinguishes the panel's levels. */
  level: string
  /** The scroll position for each `viewKey`, if the panel stores it itself. */
  positions: Map<string, number> | undefined
}

/**
 * Manages the scroll position of a panel's body. After going back, the user sees the same part of
 * the list, and the focus is on the record that was opened.
 */
export function useRestoredPanelScrollPosition({ viewKey, level, positions }: ScrollView) {
  const body = useRef<HTMLDivElement>(null)
  const levels = usePanelClickHistory(level)
  useLayoutEffect(() => {
    const openingClick = levels.enterLevel(level)
    const matchingClick = openingClick?.viewKey === viewKey ? openingClick : undefined
    findScrollContainer(body.current)?.scrollTo(
      0,
      positions?.get(viewKey ?? '') ?? matchingClick?.top ?? 0,
    )
    if (isFocusLostOrOnFallback()) matchingClick?.restoreFocus()
  }, [viewKey, level, levels, positions])

  const handleClick = ({ target }: MouseEvent) => {
    const clickedControl = (target as Element).closest('button, a')
    if (!clickedControl) return
    // After a click in the header, return to the top of the list, because the buttons there create
    // records, which appear at the top.
    const scrollTop =
      (body.current?.contains(clickedControl) && findScrollContainer(clickedControl)?.scrollTop) ||
      0
    levels.recordClick({
      viewKey,
      top: scrollTop,
      restoreFocus: createFocusRestorer(clickedControl),
    })
  }
  return { body, panel: { onClickCapture: handleClick } }
}

const levelsByPanel = new WeakMap<object, Levels>()

function usePanelClickHistory(level: string): Levels {
  const panel = use(WorkspaceContext)
  const [fallbackLevels] = useState(() => createPanelLevelClickHistory(level))
  const levelClickHistory = (panel && levelsByPanel.get(panel)) ?? fallbackLevels
  if (panel) levelsByPanel.set(panel, levelClickHistory)
  return levelClickHistory
}
