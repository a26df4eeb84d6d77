import { onAppEvent } from '../../lib/events.ts'
import { hasAdapterWithUnsavedEdits, type Adapter } from './adapters.ts'
import { observations, openPanels } from './sharedState.ts'
import { createPanelRefresher, type Notices } from './refresher.ts'
import { capturePanelContent, buildPanelReportForAssistant, type PanelSubject } from './report.ts'
import { trackScrollPositions } from './scroll.ts'

/**
 * Connects one panel to the assistant, and reloads its data when resources change. The components
 * of the panel register adapters for this.
 */
export interface Workspace {
  /**
   * Adds or replaces the adapter of a component and moves it to the end, because adapters are
   * ordered by their latest render.
   */
  setAdapter(owner: object, adapter: Adapter): void
  removeAdapter(owner: object): void
  /** Whether any input is unsaved or being saved. Until that ends, the panel isn't refreshed. */
  hasEdits(): boolean
  /**
   * Call this when the panel starts a save, and the returned function when the save ends. Resources
   * that change in between count as the panel's own changes, so no notice about new data appears.
   */
  beginSave(): () => void
  /**
   * Call this when data of these resources has loaded successfully. If an earlier reload of them
   * had failed, the notice about it is hidden.
   */
  markLoaded(targets: readonly string[]): void
  /**
   * Reports the panel to the assistant and keeps its data current until the returned function is
   * called.
   */
  open(host: WorkspaceHost): () => void
}

export interface WorkspaceNotices extends Notices {
  /** Whether something else couldn't be opened because this panel has unsaved edits. */
  hasBlockedNavigation: boolean
}

interface WorkspaceHost {
  root: Element
  subject(): PanelSubject
  show(notices: Partial<WorkspaceNotices>): void
}

const OBSERVE_EVERY_MS = 60_000

export function createPanelWorkspace(): Workspace {
  const adapters = new Map<object, Adapter>()
  let ownSaveCount = 0
  let handleChange = () => {}
  /**
   * Resources that couldn't be loaded. They are kept while the panel is closed, because the notice
   * about them stays, too.
   */
  let failed: readonly string[] = []
  let show = (_: Partial<WorkspaceNotices>) => {}

  return {
    setAdapter(owner, adapter) {
      adapters.delete(owner)
      adapters.set(owner, adapter)
      handleChange()
    },
    removeAdapter(owner) {
      adapters.delete(owner)
      handleChange()
    },
    hasEdits: () => hasAdapterWithUnsavedEdits([...adapters.values()]),
    beginSave() {
      ownSaveCount++
      return () => {
        ownSaveCount--
      }
    },
    markLoaded(targets) {
      const stillFailed = failed.filter((target) => !targets.includes(target))
      if (stillFailed.length < failed.length) show({ failed: stillFailed })
    },
    open({ root, subject, show: showNotices }) {
      show = (notices) => {
        failed = notices.failed ?? failed
        showNotices(notices)
      }
      const controller = new AbortController()
      const { signal } = controller
      const getPanelAdapters = () => [...adapters.values()]
      const refresher = createPanelRefresher({
        adapters: getPanelAdapters,
        showNotices: show,
        trackScroll: () => trackScrollPositions(root),
        onSettled: () => recordObservation(),
      })
      const buildCurrentPanelReport = () =>
        buildPanelReportForAssistant(subject(), getPanelAdapters(), refresher.isPending())
      const recordObservation = batchCalls(() => {
        if (!signal.aborted && !document.hidden) observations.record(buildCurrentPanelReport())
      })
      let isUnsavedNoticeShown = false
      let hasUnsavedText = () => false
      const updateUnsavedNotice = () => {
        const hasUnsavedInput = hasAdapterWithUnsavedEdits(getPanelAdapters()) || hasUnsavedText()
        if (hasUnsavedInput !== isUnsavedNoticeShown)
          show({ hasBlockedNavigation: hasUnsavedInput })
        isUnsavedNoticeShown = hasUnsavedInput
      }
      const openPanel = {
        report: buildCurrentPanelReport,
        capture: () => capturePanelContent(buildCurrentPanelReport(), subject(), root),
        showUnsavedNotice(hasText: () => boolean) {
          hasUnsavedText = hasText
          updateUnsavedNotice()
        },
        refresh() {
          if (!hasAdapterWithUnsavedEdits(getPanelAdapters()))
            refresher.queueRefresh(getPanelAdapters().flatMap(({ targets }) => targets))
        },
      }

      handleChange = () => {
        recordObservation()
        if (isUnsavedNoticeShown) updateUnsavedNotice()
        refresher.resume()
      }
      openPanels.add(openPanel)
      const timer = setInterval(handleChange, OBSERVE_EVERY_MS)
      document.addEventListener('visibilitychange', handleChange, { signal })
      const stopHandlingChanges = onAppEvent('quorvin:resource-changed', ({ targets }) =>
        refresher.queueRefresh(Array.isArray(targets) ? targets : [], ownSaveCount > 0),
      )
      const stopHandlingReturn = onAppEvent('quorvin:user-returned', () => {
        // Reload the data that couldn't be loaded before. The notice about the failure stays until
        // this succeeds.
        refresher.queueRefresh(failed, true)
        refresher.refreshOnReturn()
      })
      recordObservation()

      return () => {
        handleChange = () => {}
        controller.abort()
        refresher.close()
        openPanels.delete(openPanel)
        clearInterval(timer)
        stopHandlingChanges()
        stopHandlingReturn()
        show({ stale: false, hasBlockedNavigation: false })
      }
    },
  }
}

/** Returns a function that runs `work` in the next microtask, once for any number of calls. */
function batchCalls(work: () => void): () => void {
  let isScheduled = false
  return () => {
    if (isScheduled) return
    isScheduled = true
    queueMicrotask(() => {
      isScheduled = false
      work()
    })
  }
}
