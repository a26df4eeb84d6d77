import { Palette } from 'lucide-react'
import { use, useEffect, useState } from 'react'
import {
  createUnsavedInputState,
  warnBeforeUnload,
  UnsavedInputContext,
  useMuteUpdateNotices,
} from '../../kit/context/index.ts'
import { isWorkRunning, useFailureAlertAfterLeaving, useStore } from '../../kit/data/index.ts'
import type { OwnHost, PanelProps } from '../../kit/panels/index.ts'
import {
  Button,
  confirmAction,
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
import { useShareStudioStateWithAssistant } from './useShareStudioStateWithAssistant.ts'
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
 * If the panel is closed with unsaved changes, reopening it restores them, but closing the browser
 * tab would lose them. The browser therefore warns before its tab is closed. This function removes
 * that warning.
 */
let stopDraftWarning = () => {}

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
  const isWarned = useValueDelayedDuringClick(isDraftAtRisk)
  const unsavedInput = use(UnsavedInputContext)
  const isPhone = useIsPhone()
  const isBusy = isStudioBusy(tabStatuses)
  useShareStudioStateWithAssistant(core, isOpen)
  useMuteUpdateNotices(isStudioBusy(tabStatuses, 'Brand kits'))
  // Load the data that most tabs need, so that it is available as soon as a tab is opened or a
  // design is closed.
  useCreativeWorkspace()
  useKeepDesignListInMemory()
  useEffect(() => {
    stopDraftWarning()
    const endGuard = warnBeforeUnload(core.isUnsaved)
    return () => {
      endGuard()
      stopDraftWarning = warnBeforeUnload(core.hasUnsavedStoredDraft)
    }
  }, [core])
  useEffect(() => {
    void recoverUnsavedDesign(core)
    window.addEventListener('pagehide', core.writeDraft)
    return () => {
      window.removeEventListener('pagehide', core.writeDraft)
      core.writeDraft()
      core.design.latest.invalidate()
    }
  }, [core])
  // If the user clicks "×" during a save, the panel closes once the save has ended, unless the user
  // switches to another tab in the meantime. If the panel is already hidden, `pendingLeave` reopens
  // it after a save, so don't cancel it then.
  useEffect(() => {
    if (unsavedInput.isOpen()) unsavedInput.pendingLeave.cancel()
  }, [unsavedInput, tab])

  const handleClose = () => {
    // Only brand kits can have a pending save here, because the "×" button is disabled during all
    // other saves.
    const save = core.getPendingSave('Brand kits')
    if (!save) return confirmAndCloseStudio()
    const isSavingBrandKit = () => core.getPendingSave('Brand kits') !== null
    const kit = createUnsavedInputState({
      isDirty: isSavingBrandKit,
      isSaving: isSavingBrandKit,
      delaysLeaving: isSavingBrandKit,
    })
    unsavedInput.pendingLeave.wait([kit], confirmAndCloseStudio)
    void save.then((hasWorked) => unsavedInput.pendingLeave.handleSaveEnd(kit, hasWorked))
  }
  const confirmAndCloseStudio = () => {
    const { keptTextNames } = core.getState()
    const isUnsaved =
      core.isUnsaved() || !keptTextNames.every(isWorkRunning) || unsavedInput.isDirty()
    // Close without asking if nothing would be lost: a pending save of a brand kit continues in the
    // background, and text that describes changes to a mockup is kept until the new version has
    // been generated.
    if (core.getPendingSave('Brand kits') || (keptTextNames.length > 0 && !isUnsaved))
      return onClose()
    if (isUnsaved && !confirmAction('Discard unsaved changes in Creatives?')) return
    unsavedInput.discard()
    core.discard()
    onClose()
  }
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
        onClose={handleClose}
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
            {isWarned && (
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
