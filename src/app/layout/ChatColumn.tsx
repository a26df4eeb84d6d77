import { useLayoutEffect, useRef, useState, type ReactNode } from 'react'
import { useIsNarrowViewport, useStoredWidth } from '../../kit/ui/index.ts'
import { frontPanel } from '../panels/chatOffset.ts'
import { useApp } from '../state/useApp.ts'
import { useStore } from '../state/useStore.ts'
import { sideLayout } from './sideLayout.ts'
import { SidePanels } from './SidePanels.tsx'
import { SLOTS } from './slots.ts'
import { usePanelWidths } from './usePanelWidths.ts'

/** Makes room for the panels that are open, without drawing the conversation in it again. */
export function ChatColumn({ children }: { children: ReactNode }) {
  const { panels, chat } = useApp()
  const frontMost = useStore(panels, frontPanel)
  const hasSplitView = useStore(chat, ({ splitView }) => splitView !== null)
  const front = hasSplitView ? 'code' : frontMost
  const margin = usePanelWidths((widths) => (front ? widths.offset(front) : 0))
  const isResizing = usePanelWidths(({ resizing }) => resizing !== null)
  const column = useRef<HTMLElement>(null)
  const { width, ...edge } = useStoredWidth('qv.projectContextPanelWidth', sideLimits())
  const facts = useStore(chat, ({ view, threadId, project, sidePanel }) => ({
    view,
    hasThread: threadId !== null,
    hasProject: project !== null,
    sidePanel,
  }))
  const layout = sideLayout({
    ...facts,
    exists: (slot) => SLOTS[slot] !== undefined,
    isNarrowWindow: useIsNarrowViewport(),
    columnWidth: useWidthOf(column, facts.sidePanel !== null),
    width,
  })
  const isStill = isResizing || front === 'creatives'
  return (
    <main
      ref={column}
      tabIndex={-1}
      className="qv-chat-column"
      data-view={facts.view}
      data-still={isStill || undefined}
      data-workbench-mobile={layout.isChatAway ? 'open' : undefined}
      style={{ marginRight: margin, paddingRight: layout.offset }}
    >
      <SidePanels layout={layout} edge={edge} />
      {children}
    </main>
  )
}

function sideLimits() {
  const { innerWidth } = window
  return {
    usual: Math.min(640, Math.max(460, Math.round(innerWidth * 0.34))),
    least: 360,
    most: Math.min(900, innerWidth * 0.65),
  }
}

/** Followed only while something depends on it: a moving panel changes it in every frame. */
function useWidthOf(element: { readonly current: HTMLElement | null }, isNeeded: boolean): number {
  const [width, setWidth] = useState(() => window.innerWidth)
  useLayoutEffect(() => {
    if (!element.current || !isNeeded) return undefined
    const watcher = new ResizeObserver(([entry]) => {
      const box = entry?.borderBoxSize[0]
      if (box) setWidth(Math.round(box.inlineSize))
    })
    watcher.observe(element.current, { box: 'border-box' })
    return () => watcher.disconnect()
  }, [element, isNeeded])
  return width
}
