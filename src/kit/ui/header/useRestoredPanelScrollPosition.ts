import { use, useLayoutEffect, useRef, useState, type MouseEvent } from 'react'
import { WorkspaceContext } from '../../context/panelContexts.ts'
import { isFocusLostOrOnFallback } from '../../page/fallbackFocus.ts'
import { createFocusRestorer } from '../../page/restoreFocus.ts'
import { findScrollContainer } from '../../page/findScrollContainer.ts'
import { createPanelClickHistory, type PanelClickHistory } from './panelClickHistory.ts'

interface PanelView {
  /**
   * Identifies what the panel displays. When it changes, the panel scrolls to the top or, after
   * going back, to its previous position.
   */
  scrollKey: string | undefined
  /**
   * Text of the header's back link, or empty if there is none. It identifies the level of the
   * panel, such as the list or the details of a record.
   */
  level: string
  /**
   * The scroll position for each `scrollKey`, if the panel stores it itself. Otherwise, it is only
   * restored after going back.
   */
  storedPositions: Map<string, number> | undefined
}

/**
 * Manages the scroll position of a panel's body. After going back, the user sees the same part of
 * the list, and the focus is on the record that was opened.
 */
export function useRestoredPanelScrollPosition({ scrollKey, level, storedPositions }: PanelView) {
  const body = useRef<HTMLDivElement>(null)
  const clickHistory = usePanelClickHistory(level)
  useLayoutEffect(() => {
    const lastClick = clickHistory.enterLevelAndGetLastClick(level)
    // The level may display something else than before, such as another record.
    const clickToRestore = lastClick?.scrollKey === scrollKey ? lastClick : undefined
    const storedPosition = storedPositions?.get(scrollKey ?? '')
    const scrollTop = storedPosition ?? clickToRestore?.scrollTop ?? 0
    findScrollContainer(body.current)?.scrollTo(0, scrollTop)
    if (isFocusLostOrOnFallback()) clickToRestore?.restoreFocus()
  }, [scrollKey, level, clickHistory, storedPositions])

  const rememberClick = ({ target }: MouseEvent) => {
    const clickedControl = (target as Element).closest('button, a')
    if (!clickedControl) return
    // Remember the scroll position for when the user comes back. After a click in the header, it is
    // the top of the list, because the header's buttons create records, which appear at the top.
    const isInBody = body.current?.contains(clickedControl)
    const scrollTop = (isInBody && findScrollContainer(clickedControl)?.scrollTop) || 0
    clickHistory.recordClick({
      scrollKey,
      scrollTop,
      restoreFocus: createFocusRestorer(clickedControl),
    })
  }
  const storePosition = () =>
    storedPositions?.set(scrollKey ?? '', findScrollContainer(body.current)?.scrollTop ?? 0)

  return { body, panelHandlers: { onClickCapture: rememberClick, onScrollCapture: storePosition } }
}

/**
 * The views of a panel, such as its list and a record, can each have their own `PanelFrame`. They
 * share one history.
 */
const clickHistoryByPanel = new WeakMap<object, PanelClickHistory>()

function usePanelClickHistory(initialLevel: string): PanelClickHistory {
  const panel = use(WorkspaceContext)
  const [fallbackHistory] = useState(() => createPanelClickHistory(initialLevel))
  const clickHistory = (panel && clickHistoryByPanel.get(panel)) ?? fallbackHistory
  if (panel) clickHistoryByPanel.set(panel, clickHistory)
  return clickHistory
}
