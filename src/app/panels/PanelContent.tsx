import { memo } from 'react'
import type { PanelHost, RegisteredPanel } from '../../kit/panels/index.ts'
import type { PanelState } from '../state/panels.ts'
import { useApp } from '../state/useApp.ts'
import { PanelBoundary } from './PanelBoundary.tsx'
import { PanelLoading, PanelProblem } from './PanelStandIn.tsx'
import { useFrameFacts } from './useFrameFacts.ts'

interface PanelContentProps {
  panel: RegisteredPanel
  host: PanelHost
  state: PanelState
}

const NOTHING = () => ({})

/** The panel itself. Moving its edge doesn't render it: its props stay the same. */
export const PanelContent = memo(function PanelContent({ panel, host, state }: PanelContentProps) {
  const { panels } = useApp()
  const live = useFrameFacts(panel.reads ?? NOTHING)
  const { code, isOpen, on, reloadKey } = state
  const close = () => host.close(panel.id)

  if (code.status === 'failed')
    return (
      <PanelProblem
        title="This panel could not be loaded"
        text="Check your connection, then try again."
        onRetry={() => void panels.load(panel.id)}
        onClose={close}
      />
    )
  if (code.status !== 'ready') return <PanelLoading onClose={close} />
  return (
    <PanelBoundary onClose={close}>
      <code.Panel
        isOpen={isOpen}
        onClose={close}
        inPanel
        reloadKey={reloadKey}
        {...panel.props?.(host, on, live)}
      />
    </PanelBoundary>
  )
})
