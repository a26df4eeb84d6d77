import { hasAdapterWithUnsavedEdits, type Adapter } from './adapters.ts'
import { createUnsavedNotice } from './createUnsavedNotice.ts'
import { listenForDataChanges } from './listenForDataChanges.ts'
import { createPanelRefresher, type Notices } from './refresher.ts'
import { buildPanelReportForAssistant, capturePanelContent, type PanelSubject } from './report.ts'
import { observations, openPanels } from './sharedState.ts'
import { trackScrollPositions } from './trackScrollPositions.ts'

export interface DisplayedPanel {
  root: Element
  /** Returns which panel is displayed, and what is selected in it. */
  getSubject(): PanelSubject
  /** Displays or hides notices above the panel's content. */
  showNotices(notices: Partial<WorkspaceNotices>): void
}

export interface WorkspaceNotices extends Notices {
  /** Whether something else couldn't be opened because this panel has unsaved edits. */
  hasBlockedNavigation: boolean
}

const REPORT_EVERY_MS = 60_000

/**
 * Reports an open panel to the assistant, and reloads its data when resources change. Returns two
 * functions: call the first when an adapter has changed, and the second when the panel closes.
 */
export function connectOpenPanel(
  { root, getSubject, showNotices }: DisplayedPanel,
  getAdapters: () => readonly Adapter[],
  isSaving: () => boolean,
  getFailedResources: () => readonly string[],
) {
  const hasEdits = () => hasAdapterWithUnsavedEdits(getAdapters())
  /** Sends the displayed records of connected systems to the service, for the assistant. */
  const sendDisplayedRecords = batchCalls(() => {
    const isOpen = openPanels.has(panelForApp)
    if (isOpen && !document.hidden) observations.record(buildReport())
  })
  const refresher = createPanelRefresher({
    adapters: getAdapters,
    showNotices,
    trackScroll: () => trackScrollPositions(root),
    // The report says whether a refresh is pending, so send it again.
    onSettled: sendDisplayedRecords,
  })
  const buildReport = () =>
    buildPanelReportForAssistant(getSubject(), getAdapters(), refresher.isPending())
  const unsavedNotice = createUnsavedNotice(hasEdits, (hasBlockedNavigation) =>
    showNotices({ hasBlockedNavigation }),
  )

  /** The app reads and reloads the panel with these functions. */
  const panelForApp = {
    report: buildReport,
    capture: () => capturePanelContent(buildReport(), getSubject(), root),
    showUnsavedNotice: unsavedNotice.show,
    refresh() {
      if (!hasEdits()) refresher.queueRefresh(getAdapters().flatMap(({ resources }) => resources))
    },
  }
  openPanels.add(panelForApp)

  const reportAndResumeRefresh = () => {
    sendDisplayedRecords()
    unsavedNotice.hideIfSaved()
    refresher.resume()
  }
  const timer = setInterval(reportAndResumeRefresh, REPORT_EVERY_MS)
  document.addEventListener('visibilitychange', reportAndResumeRefresh)
  const stopListening = listenForDataChanges(
    (resources) => refresher.queueRefresh(resources, isSaving()),
    () => refresher.refreshOnReturn(getFailedResources()),
  )
  sendDisplayedRecords()

  const disconnect = () => {
    clearInterval(timer)
    document.removeEventListener('visibilitychange', reportAndResumeRefresh)
    stopListening()
    refresher.close()
    openPanels.delete(panelForApp)
    showNotices({ stale: false, hasBlockedNavigation: false })
  }
  return [reportAndResumeRefresh, disconnect] as const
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
