import { useLayoutEffect, useRef, type ReactNode } from 'react'
import { useStore } from '../../kit/data/index.ts'
import { ErrorBoundary, useResizableStoredWidth } from '../../kit/ui/index.ts'
import { getFrontPanelWidthKey } from '../panels/getFrontPanelWidthKey.ts'
import { useApp } from '../state/useApp.ts'
import { SidePanels } from './SidePanels.tsx'
import { usePanelWidths } from './usePanelWidths.ts'
import { useChatColumnLabel } from './useChatColumnLabel.ts'
import { useSidePanelLayout } from './useSidePanelLayout.ts'

/**
 * The page's main column with the conversation. Makes room for open panels without re-rendering the
 * conversation.
 */
export function ChatColumn({ children }: { children: ReactNode }) {
  const { panels, chat } = useApp()
  const view = useStore(chat, (state) => state.view)
  const name = useChatColumnLabel()
  const isCodeOpen = useStore(chat, ({ splitView }) => splitView !== null)
  const frontPanelKey = useStore(panels, (states) => getFrontPanelWidthKey(states, isCodeOpen))
  const margin = usePanelWidths((widths) => (frontPanelKey ? widths.offset(frontPanelKey) : 0))
  const isResizing = usePanelWidths(({ resizing }) => resizing !== null)
  const { width, ...resizeHandlers } = useResizableStoredWidth(
    'qv.projectContextPanelWidth',
    getInitialSidePanelWidthAndLimits(),
  )
  const side = useSidePanelLayout(margin, width)
  const hasNoTransition = isResizing || frontPanelKey === 'creatives'
  const isCovered = side.open !== null && side.isNarrow
  const column = useRef<HTMLElement>(null)
  useLayoutEffect(() => {
    // If the focused element was just covered or closed, it is inert now. Move the focus to the
    // column, so that keyboard users aren't stuck.
    const inertElement = document.activeElement?.closest('[inert]')
    if (inertElement && column.current?.contains(inertElement))
      column.current.focus({ preventScroll: true })
  }, [isCovered, side.open])
  return (
    <main
      ref={column}
      tabIndex={-1}
      // After the user has chosen a menu entry, the focus moves to this column, so a screen reader
      // announces this label.
      aria-label={name}
      className="qv-chat-column"
      data-view={view}
      data-still={hasNoTransition || undefined}
      data-whole={margin + side.offset === 0 || undefined}
      data-workbench-mobile={side.isChatHidden ? 'open' : undefined}
      style={{ marginRight: margin, paddingRight: side.offset }}
    >
      {/* Keep this element before the panels: it must no longer be inert when a closing panel
          restores the focus to it. */}
      <div className="qv-conversation" inert={isCovered}>
        {children}
      </div>
      <ErrorBoundary name="The side panel">
        <SidePanels layout={side} resizeHandlers={resizeHandlers} />
      </ErrorBoundary>
    </main>
  )
}

function getInitialSidePanelWidthAndLimits() {
  const { innerWidth } = window
  return {
    initial: Math.min(640, Math.max(460, Math.round(innerWidth * 0.34))),
    min: 360,
    max: Math.min(900, innerWidth * 0.65),
  }
}
