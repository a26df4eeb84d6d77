import { useMemo } from 'react'
import { KeptForBackContext, OpenContext, UnsavedInputContext } from '../../kit/context/index.ts'
import { useStore } from '../../kit/data/index.ts'
import type { PanelHost, RegisteredPanel } from '../../kit/panels/index.ts'
import { PanelMissing } from '../../kit/ui/index.ts'
import type { PanelState } from '../state/panels.ts'
import { useApp } from '../state/useApp.ts'
import { createOwnHost } from './panelHost.ts'
import { PanelLoading } from './PanelStandIn.tsx'
import { useFrameFacts } from './useFrameFacts.ts'
import { findWayBack } from './waysBack.ts'
import './panel-content.css'

interface PanelContentProps {
  panel: RegisteredPanel
  host: PanelHost
  state: PanelState
}

const NOTHING = () => ({})

/** Renders the panel, or a placeholder while its code is loading or if that has failed. */
export function PanelContent({ panel, host, state }: PanelContentProps) {
  const app = useApp()
  const { code, isOpen, isKept, isWaiting, target, openCount, instance } = state
  // Create a new host each time the panel opens, so that late responses from before can't affect
  // it.
  const own = useMemo(
    () => createOwnHost(app, host, panel.id, openCount),
    [app, host, panel.id, openCount],
  )
  const live = useFrameFacts(panel.reads ?? NOTHING)
  const backLabel = useBackLabel(panel)
  const ways = {
    onClose: () => own.close(panel.id),
    ...(backLabel && { backLabel, onBack: () => own.back() }),
  }

  if (code.status === 'failed')
    return (
      <PanelMissing
        failure={code.failure}
        onRetry={() => void app.panels.load(panel.id)}
        {...ways}
      />
    )
  if (code.status !== 'ready') return <PanelLoading {...ways} />
  return (
    <UnsavedInputContext value={app.panels.typed(panel.id) ?? app.typedInView}>
      {isWaiting && <PanelLoading {...ways} />}
      <div className="qv-panel-place" hidden={isWaiting}>
        <OpenContext value={isOpen && !isWaiting}>
          <KeptForBackContext value={isKept && !isOpen}>
            <code.Panel
              key={JSON.stringify([instance, panel.selected?.(target)])}
              isOpen={isOpen && !isWaiting}
              inPanel
              {...ways}
              {...panel.props?.(own, target, live)}
            />
          </KeptForBackContext>
        </OpenContext>
      </div>
    </UnsavedInputContext>
  )
}

function useBackLabel({ id }: RegisteredPanel): string | null {
  const { panels } = useApp()
  return useStore(panels, (states) => {
    const label = findWayBack(panels, id)?.label ?? null
    return typeof label === 'function' ? label(states) : label
  })
}
