import { hasAdapterWithUnsavedEdits, type Adapter } from './adapters.ts'
import { createUnsavedNotice } from './createUnsavedNotice.ts'
import { listenForDataChanges } from './listenForDataChanges.ts'
import { observations, openPanels } from './sharedState.ts'
import { createPanelRefresher, type Notices } from './refresher.ts'
import { capturePanelContent, buildPanelReportForAssistant, type PanelSubject } from './report.ts'
import { trackScrollPositions } from './trackScrollPositions.ts'

/**
 * Connects one panel to the assistant, and reloads its data when resources change, such as the
 * user's tasks.
 *
 * Each component of the panel can register an adapter for this. The adapter contains what the
 * component displays (`facts`), the resources that it depends on (`targets`), and a function that
 * reloads it (`refresh`).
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
  open(panel: DisplayedPanel): () => void
}

export interface WorkspaceNotices extends Notices {
  /** Whether something else couldn't be opened because this panel has unsaved edits. */
  hasBlockedNavigation: boolean
}

interface DisplayedPanel {
  root: Element
  /** Returns which panel is displayed, and what is selected in it. */
  getSubject(): PanelSubject
  /** Displays or hides notices above the panel's content. */
  showNotices(notices: Partial<WorkspaceNotices>): void
}

const REPORT_EVERY_MS = 60_000

export function createPanelWorkspace(): Workspace {
  const adapters = new Map<object, Adapter>()
  const getAdapters = () => [...adapters.values()]
  const hasEdits = () => hasAdapterWithUnsavedEdits(getAdapters())
  let ownSaveCount = 0
  /**
   * Resources that couldn't be loaded. They are kept while the panel is closed, because the notice
   * about them stays, too.
   */
  let failedTargets: readonly string[] = []
  /** Stays set when the panel is closed, because its notices can still change. */
  let showNotices: DisplayedPanel['showNotices'] | null = null
  /** Null while the panel is closed. */
  let onAdapterChange: (() => void) | null = null

  /** Displays or hides notices, and remembers which resources couldn't be loaded. */
  const updateNotices = (notices: Partial<WorkspaceNotices>) => {
    failedTargets = notices.failed ?? failedTargets
    showNotices?.(notices)
  }

  return {
    setAdapter(owner, adapter) {
      adapters.delete(owner)
      adapters.set(owner, adapter)
      onAdapterChange?.()
    },
    removeAdapter(owner) {
      adapters.delete(owner)
      onAdapterChange?.()
    },
    hasEdits,
    beginSave() {
      ownSaveCount++
      return () => {
        ownSaveCount--
      }
    },
    markLoaded(targets) {
      const stillFailed = failedTargets.filter((target) => !targets.includes(target))
      if (stillFailed.length < failedTargets.length) updateNotices({ failed: stillFailed })
    },
    open({ root, getSubject, showNotices: showNoticesInPanel }) {
      showNotices = showNoticesInPanel
      // The refresher and the report need each other: the report says whether a refresh is pending, and
      // is sent again when the refresh has ended.
      const refresher = createPanelRefresher({
        adapters: getAdapters,
        showNotices: updateNotices,
        trackScroll: () => trackScrollPositions(root),
        onSettled: () => sendDisplayedRecords(),
      })
      const buildReport = () =>
        buildPanelReportForAssistant(getSubject(), getAdapters(), refresher.isPending())
      /** Sends the displayed records of connected systems to the service, for the assistant. */
      const sendDisplayedRecords = batchCalls(() => {
        const isOpen = openPanels.has(openPanel)
        if (isOpen && !document.hidden) observations.record(buildReport())
      })
      const unsavedNotice = createUnsavedNotice(hasEdits, (hasBlockedNavigation) =>
        updateNotices({ hasBlockedNavigation }),
      )

      /** The app reads and reloads the panel with these functions, through `openPanels`. */
      const openPanel = {
        report: buildReport,
        capture: () => capturePanelContent(buildReport(), getSubject(), root),
        showUnsavedNotice: unsavedNotice.show,
        refresh() {
          if (!hasEdits()) refresher.queueRefresh(getAdapters().flatMap(({ targets }) => targets))
        },
      }
      openPanels.add(openPanel)

      const reportAndResumeRefresh = () => {
        sendDisplayedRecords()
        unsavedNotice.hideIfSaved()
        refresher.resume()
      }
      onAdapterChange = reportAndResumeRefresh
      const timer = setInterval(reportAndResumeRefresh, REPORT_EVERY_MS)
      document.addEventListener('visibilitychange', reportAndResumeRefresh)
      const stopRefreshing = listenForDataChanges(
        (targets) => {
          const isOwnChange = ownSaveCount > 0
          refresher.queueRefresh(targets, isOwnChange)
        },
        () => refresher.refreshOnReturn(failedTargets),
      )
      sendDisplayedRecords()

      return () => {
        onAdapterChange = null
        clearInterval(timer)
        document.removeEventListener('visibilitychange', reportAndResumeRefresh)
        stopRefreshing()
        refresher.close()
        openPanels.delete(openPanel)
        updateNotices({ stale: false, hasBlockedNavigation: false })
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
