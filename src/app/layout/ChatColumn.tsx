import type { ReactNode } from 'react'
import { frontPanel } from '../panels/chatOffset.ts'
import { useApp } from '../state/useApp.ts'
import { useStore } from '../state/useStore.ts'
import { usePanelWidths } from './usePanelWidths.ts'

/** Makes room for the open panel, without drawing the conversation in it again. */
export function ChatColumn({ children }: { children: ReactNode }) {
  const front = useStore(useApp().panels, frontPanel)
  const offset = usePanelWidths((widths) => (front ? widths.offset(front) : 0))
  const isResizing = usePanelWidths(({ resizing }) => resizing !== null)
  return (
    <main
      className="qv-chat-column"
      data-resizing={isResizing || undefined}
      style={{ marginRight: offset }}
    >
      {children}
    </main>
  )
}
