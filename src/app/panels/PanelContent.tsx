import { useMemo } from 'react'
import { KeptForBackContext, OpenContext, UnsavedInputContext } from '../../kit/context/index.ts'
import { useStore } from '../../kit/data/index.ts'
import type { PanelHost, RegisteredPanel } from '../../kit/panels/index.ts'
import { PanelLoadError } from '../../kit/ui/index.ts'
import type { PanelState } from '../state/panelState.ts'
import { useApp } from '../state/useApp.ts'
import { createHostForPanel } from './panelHost.ts'
import { PanelLoading } from './PanelPlaceholders.tsx'
import { useSelectedAppState } from './useSelectedAppState.ts'
import { findBackLink } from './backLinks.ts'
import './panel-content.css'

interface PanelContentProps {
  panel: RegisteredPanel
  host: PanelHost
  state: PanelState
}

const SELECT_NOTHING = () => ({})

/** Renders the panel, or a placeholder while its code is loading or if that has failed. */
export function PanelContent({ panel, host, state }: PanelContentProps) {
  const app = useApp()
  const { code, isOpen, isKeptForBack, saveAfterClosing, target, openCount, resetCount } = state
  // The user has closed the panel during a save, and reopened it before the save has ended.
  const isWaitingForSave = saveAfterClosing === 'delaysReopening'
  const isVisible = isOpen && !isWaitingForSave
  const isClosedButKept = isKeptForBack && !isOpen
  // Create a new host, the panel's API to the rest of the app, each time the panel opens. Late
  // responses of an earlier opening still use the old host, which no longer has any effect.
  const ownHost = useMemo(
    () => createHostForPanel(app, host, panel.id, openCount),
    [app, host, panel.id, openCount],
  )
  const appFacts = useSelectedAppState(panel.selectAppFacts ?? SELECT_NOTHING)
  const backLabel = useBackLinkLabel(panel)
  const exitProps = {
    onClose: () => ownHost.close(panel.id),
    ...(backLabel && { backLabel, onBack: () => ownHost.goBack() }),
  }

  if (code.status === 'failed')
    return (
      <PanelLoadError
        failure={code.failure}
        onRetry={() => void app.panels.loadPanelCode(panel.id)}
        {...exitProps}
      />
    )
  if (code.status !== 'ready') return <PanelLoading {...exitProps} />
  return (
    <UnsavedInputContext value={app.panels.getInputTracker(panel.id) ?? app.chatInputTracker}>
      {isWaitingForSave && <PanelLoading {...exitProps} />}
      <div className="qv-panel-place" hidden={isWaitingForSave}>
        <OpenContext value={isVisible}>
          <KeptForBackContext value={isClosedButKept}>
            <code.Panel
              // Remount the panel when it is reset or shows another record.
              key={JSON.stringify([resetCount, panel.getSelectedIds?.(target)])}
              isOpen={isVisible}
              inPanel
              {...exitProps}
              {...panel.props?.(ownHost, target, appFacts)}
            />
          </KeptForBackContext>
        </OpenContext>
      </div>
    </UnsavedInputContext>
  )
}

function useBackLinkLabel({ id }: RegisteredPanel): string | null {
  const { panels } = useApp()
  return useStore(panels, (states) => {
    const label = findBackLink(panels, id)?.label ?? null
    return typeof label === 'function' ? label(states) : label
  })
}
