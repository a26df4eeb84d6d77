import { useEffectEvent, useLayoutEffect, useRef, useState, type ReactNode } from 'react'
import { Notice } from '../lists/Notice.tsx'
import { useAfterPress } from '../../page/useAfterPress.ts'
import { createWorkspace, type WorkspaceNotices } from '../../context/workspace.ts'
import { OpenContext, WorkspaceContext } from '../../context/panelContexts.ts'
import type { NoticeTone } from '../../data/toasts.ts'
import './workspace.css'

export interface PanelWorkspaceProps {
  panel: string
  isOpen: boolean
  surface?: string
  /** Identifiers of the panel's subject that its host knows. */
  selected?: Record<string, unknown>
  /** Keeps the rendered text from the assistant; marked fields and navigation still reach it. */
  privateContent?: boolean
  /** `qv-workspace-flow` gives the wrapper no box of its own. */
  className?: string
  children: ReactNode
}

const NOTHING = {}
const NO_NOTICES: WorkspaceNotices = { stale: false, failed: [], kept: false }

/** Wraps each panel: tells the assistant what it shows, and keeps it current when data changes. */
export function PanelWorkspace({
  panel,
  isOpen,
  surface = 'panel',
  selected = NOTHING,
  privateContent = false,
  className = 'qv-workspace',
  children,
}: PanelWorkspaceProps) {
  const root = useRef<HTMLDivElement>(null)
  const [workspace] = useState(createWorkspace)
  const [notices, setNotices] = useState(NO_NOTICES)
  const subject = useEffectEvent(() => ({ panel, surface, selected, privateContent }))
  const afterPress = useAfterPress()
  // They push the whole panel down.
  const show = useEffectEvent((changes: Partial<WorkspaceNotices>) =>
    afterPress(() => setNotices((shown) => ({ ...shown, ...changes }))),
  )

  useLayoutEffect(() => {
    if (!isOpen || !root.current) return
    return workspace.open({
      root: root.current,
      subject: () => subject(),
      show: (changes) => show(changes),
    })
  }, [workspace, isOpen, panel])

  return (
    <div ref={root} className={className} data-panel-workspace={panel}>
      {notices.stale && (
        <WorkspaceNotice tone="info">
          New information is available. Finish or cancel your edit to refresh; your draft is
          preserved.
        </WorkspaceNotice>
      )}
      {notices.failed.length > 0 && (
        <WorkspaceNotice tone="warning">
          The latest information could not be loaded. Reopen this panel to try again.
        </WorkspaceNotice>
      )}
      {notices.kept && (
        <WorkspaceNotice tone="info">
          This panel has unsaved changes, so nothing else was opened. Save or cancel them, then try
          again.
        </WorkspaceNotice>
      )}
      <WorkspaceContext value={workspace}>
        <OpenContext value={isOpen}>{children}</OpenContext>
      </WorkspaceContext>
    </div>
  )
}

/** Not part of what the panel shows, so the assistant never reads it. */
function WorkspaceNotice({ tone, children }: { tone: NoticeTone; children: ReactNode }) {
  return (
    <div data-panel-private className="qv-workspace-notice">
      <Notice tone={tone}>{children}</Notice>
    </div>
  )
}
