import { Palette } from 'lucide-react'
import { use, useEffect, useState } from 'react'
import { UnsavedInputContext, useMuteUpdateNotices } from '../../kit/context/index.ts'
import { useFailureAlertAfterLeaving, useStore } from '../../kit/data/index.ts'
import type { OwnHost, PanelProps } from '../../kit/panels/index.ts'
import {
  Button,
  Notice,
  PanelFrame,
  PanelTabs,
  useValueDelayedDuringClick,
  useIsPhone,
  useToast,
  type ShowToast,
} from '../../kit/ui/index.ts'
import { useKeepDesignListInMemory } from '../designs/library/useDesignList.ts'
import { recoverUnsavedDesign } from '../designs/openings/recovery.tsx'
import { useCreativeWorkspace } from '../items/useWorkspaceItems.ts'
import { useNewestEditorInstance } from '../items/useNewestEditorInstance.ts'
import { createStudioCore, isStudioBusy } from './createStudioCore.ts'
import { NewDesignNotice } from './NewDesignNotice.tsx'
import { getSupportedCreativesTabs } from './registered.ts'
import { StudioProvider } from './StudioProvider.tsx'
import { StudioTab } from './StudioTab.tsx'
import { CREATIVE_TABS, type TabKey } from './tabs.ts'
import { useCloseStudio } from './useCloseStudio.ts'
import { useShareStudioStateWithAssistant } from './useShareStudioStateWithAssistant.ts'
import { useUnloadWarning } from './useUnloadWarning.ts'
import './studio.css'

export interface StudioPanelProps extends PanelProps {
  host: OwnHost<'creatives'>
  scope: string
  threadId: number | null
  model: string
  isExpanded: boolean
}

/**
 * Tabs of the Creatives panel that are remounted each time they are opened. All others stay mounted
 * after the first visit.
 */
const REMOUNTED_TABS: readonly TabKey[] = ['Home', 'Designs']

/**
 * The Creatives panel, with a tab for each kind of creative work, such as designs, pictures or
 * videos.
 */
export default function StudioPanel(props: StudioPanelProps) {
  const { host, scope, threadId, model, isExpanded, isOpen, onClose } = props
  const toast = useToastOrAlert()
  const [core] = useState(() =>
    createStudioCore({ tabs: getSupportedCreativesTabs(), scope, toast }),
  )
  useNewestEditorInstance(`studio ${scope}`, core)
  const [scrollPositions] = useState(() => new Map<string, number>())
  const { tab, visited, tabStatuses, isDraftAtRisk } = useStore(core)
  const isDraftWarningShown = useValueDelayedDuringClick(isDraftAtRisk)
  const isPhone = useIsPhone()
  const isBusy = isStudioBusy(tabStatuses)
  useShareStudioStateWithAssistant(core, isOpen)
  useMuteUpdateNotices(isStudioBusy(tabStatuses, 'Brand kits'))
  // Load the data that most tabs need, so that it is available as soon as a tab is opened or a
  // design is closed.
  useCreativeWorkspace()
  useKeepDesignListInMemory()
  useUnloadWarning(core)
  useEffect(() => {
    void recoverUnsavedDesign(core)
    // The draft of a design is stored with a short delay, so store the latest changes before the
    // page or the panel closes.
    window.addEventListener('pagehide', core.writeDraft)
    return () => {
      window.removeEventListener('pagehide', core.writeDraft)
      core.writeDraft()
      core.design.latestRequest.invalidate()
    }
  }, [core])
  const closeStudio = useCloseStudio(core, tab, onClose)

  const mountedTabs = core.tabs.filter(
    ({ key }) => key === tab || (visited.includes(key) && !REMOUNTED_TABS.includes(key)),
  )
  return (
    <StudioProvider core={core} host={host} scope={scope} threadId={threadId} model={model}>
      <PanelFrame
        isOpen={isOpen}
        icon={<Palette />}
        title="Creatives"
        note="Your ideas, working together"
        actions={
          // On phones, the panel always has the full width.
          !isPhone && (
            // The short label keeps this button next to the title, even if the panel is narrow.
            <div className="qv-studio-width">
              <Button
                tone="quiet"
                size="small"
                aria-label={isExpanded ? 'Restore panel width' : 'Expand Creatives'}
                onClick={host.toggleWidth}
              >
                {isExpanded ? 'Restore width' : 'Expand'}
              </Button>
            </div>
          )
        }
        closeLabel="Close Creatives"
        closeDisabled={isBusy}
        onClose={closeStudio}
        top={
          <>
            {core.tabs.length > 1 && (
              <PanelTabs
                label="Creative workspace"
                value={tab}
                onChange={(key) => core.showTab(key)}
                options={core.tabs.map(({ key }) => ({ value: key, label: CREATIVE_TABS[key] }))}
                disabled={isBusy}
              />
            )}
            {isDraftWarningShown && (
              <Notice tone="warning">
                Browser recovery could not capture your latest changes. Keep this panel open and use
                Save to store them.
              </Notice>
            )}
            <NewDesignNotice />
          </>
        }
        viewKey={tab}
        scrollPositions={scrollPositions}
      >
        {mountedTabs.map((each) => (
          <StudioTab key={each.key} tab={each} isShown={each.key === tab} />
        ))}
      </PanelFrame>
    </StudioProvider>
  )
}

/**
 * Returns a function that shows a toast in the Creatives panel. Long actions continue after the
 * panel was closed; their errors are then shown outside of it.
 */
function useToastOrAlert(): ShowToast {
  const toast = useToast(6500, 'Dismiss notification')
  const alertIfLeft = useFailureAlertAfterLeaving()
  const { pendingLeave } = use(UnsavedInputContext)
  return (message, tone, duration) => {
    const isFailure = tone === 'error' && typeof message === 'string'
    if (isFailure && alertIfLeft(message)) return
    // If the panel is about to close, keep it open, so that the user can read the error.
    if (isFailure) pendingLeave.cancel()
    toast(message, tone, duration)
  }
}
