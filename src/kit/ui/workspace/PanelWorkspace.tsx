import { useEffectEvent, useLayoutEffect, useRef, useState, type ReactNode } from 'react'
import { Notice } from '../lists/Notice.tsx'
import { useRunAfterClick } from '../../page/clickTiming.ts'
import type { WorkspaceNotices } from '../../context/connectOpenPanel.ts'
import { createPanelWorkspace } from '../../context/workspace.ts'
import { OpenContext, WorkspaceContext } from '../../context/panelContexts.ts'
import type { NoticeTone } from '../../data/toasts.ts'
import './workspace.css'

export interface PanelWorkspaceProps {
  panel: string
  isOpen: boolean
  /** Where the panel is displayed, for the assistant: "panel" or "slideout". */
  surface?: string
  /** Ids of the displayed record for the assistant, such as `{ project_id: 12 }`. */
  selected?: Record<string, unknown>
  /**
   * Withholds the panel's visible text from the assistant. It still receives the navigation and the
   * form fields that are marked for it.
   */
  privateContent?: boolean
  /**
   * Class of the element around the panel. `qv-workspace-flow` sets `display: contents`, so that
   * the element doesn't affect the layout.
   */
  className?: string
  children: ReactNode
}

const NO_SELECTION = {}
const NO_NOTICES: WorkspaceNotices = { stale: false, failed: [], hasBlockedNavigation: false }

/**
 * Wraps the content of each panel. Tells the assistant what the panel shows, and reloads the panel
 * when its data changes.
 */
export function PanelWorkspace({
  panel,
  isOpen,
  surface = 'panel',
  selected = NO_SELECTION,
  privateContent = false,
  className = 'qv-workspace',
  children,
}: PanelWorkspaceProps) {
  const root = useRef<HTMLDivElement>(null)
  const [workspace] = useState(createPanelWorkspace)
  const [notices, setNotices] = useState(NO_NOTICES)
  /** Returns what the panel shows, for the assistant. */
  const getSubject = useEffectEvent(() => ({ panel, surface, selected, privateContent }))
  const afterClick = useRunAfterClick()
  // Notices move the whole panel down. If the user is clicking something, wait until the click is
  // complete, so that it doesn't miss its target.
  const showNotices = useEffectEvent((changes: Partial<WorkspaceNotices>) =>
    afterClick(() => setNotices((shown) => ({ ...shown, ...changes }))),
  )

  useLayoutEffect(() => {
    if (!isOpen || !root.current) return
    return workspace.open({
      root: root.current,
      // React doesn't allow passing on an effect event itself.
      getSubject: () => getSubject(),
      showNotices: (changes) => showNotices(changes),
    })
  }, [workspace, isOpen, panel])

  return (
    <div ref={root} className={className} data-panel-workspace={panel}>
      {notices.stale && (
        <PanelWorkspaceNotice tone="info">
          New information is available. Finish or cancel your edit to refresh; your draft is
          preserved.
        </PanelWorkspaceNotice>
      )}
      {notices.failed.length > 0 && (
        <PanelWorkspaceNotice tone="warning">
          The latest information could not be loaded. Reopen this panel to try again.
        </PanelWorkspaceNotice>
      )}
      {notices.hasBlockedNavigation && (
        <PanelWorkspaceNotice tone="info">
          This panel stayed open because it has unsaved changes. Save or discard them, then try
          again.
        </PanelWorkspaceNotice>
      )}
      <WorkspaceContext value={workspace}>
        <OpenContext value={isOpen}>{children}</OpenContext>
      </WorkspaceContext>
    </div>
  )
}

/**
 * A notice above the panel. It isn't part of the panel's content, so the assistant never reads it.
 */
function PanelWorkspaceNotice({ tone, children }: { tone: NoticeTone; children: ReactNode }) {
  return (
    <div data-panel-private className="qv-workspace-notice">
      <Notice tone={tone}>{children}</Notice>
    </div>
  )
}
