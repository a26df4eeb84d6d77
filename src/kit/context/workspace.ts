import { onAppEvent } from '../../lib/events.ts'
import { hasEdits, type Adapter } from './adapters.ts'
import { observations, openPanels } from './sharedState.ts'
import { createRefresher, type Notices } from './refresher.ts'
import { capturePanel, buildPanelReport, type PanelSubject } from './report.ts'
import { trackScroll } from './scroll.ts'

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
  /** Until the returned function is called, changed resources count as the panel's own changes. */
  beginSave(): () => void
  /**
   * Call this when these resources were loaded in another way. It hides the notice that they
   * couldn't be loaded.
   */
  markLoaded(targets: readonly string[]): void
  /**
   * Reports the panel to the assistant and keeps its data current until the returned function is
   * called.
   */
  open(host: WorkspaceHost): () => void
}

export interface WorkspaceNotices extends Notices {
  /** Something else couldn't be opened, because this panel has unsaved edits. */
  kept: boolean
}

interface WorkspaceHost {
  root: Element
  subject(): PanelSubject
  show(notices: Partial<WorkspaceNotices>): void
}

const OBSERVE_EVERY_MS = 60_000

export function createWorkspace(): Workspace {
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
    hasEdits: () => hasEdits([...adapters.values()]),
    beginSave() {
      ownSaveCount++
      return () => {
        ownSaveCount--
      }
    },
    markLoaded(targets) {
      const left = failed.filter((target) => !targets.includes(target))
      if (left.length < failed.length) show({ failed: left })
    },
    open({ root, subject, show: showNotices }) {
      show = (notices) => {
        failed = notices.failed ?? failed
        showNotices(notices)
      }
      const closing = new AbortController()
      const getAdapters = () => [...adapters.values()]
      const refresher = createRefresher({
        adapters: getAdapters,
        showNotices: show,
        trackScroll: () => trackScroll(root),
        onSettled: () => observe(),
      })
      const report = () => buildPanelReport(subject(), getAdapters(), refresher.isPending())
      const observe = batchCalls(() => {
        if (!closing.signal.aborted && !document.hidden) observations.record(report())
      })
      let isNoticeShown = false
      let hasUnsavedText = () => false
      const updateUnsavedNotice = () => {
        const kept = hasEdits(getAdapters()) || hasUnsavedText()
        if (kept !== isNoticeShown) show({ kept })
        isNoticeShown = kept
      }
      const openPanel = {
        report,
        capture: () => capturePanel(report(), subject(), root),
        showUnsavedNotice(hasText: () => boolean) {
          hasUnsavedText = hasText
          updateUnsavedNotice()
        },
        refresh() {
          if (!hasEdits(getAdapters()))
            refresher.queue(getAdapters().flatMap(({ targets }) => targets))
        },
      }

      handleChange = () => {
        observe()
        if (isNoticeShown) updateUnsavedNotice()
        refresher.resume()
      }
      openPanels.add(openPanel)
      const timer = setInterval(handleChange, OBSERVE_EVERY_MS)
      document.addEventListener('visibilitychange', handleChange, closing)
      const stopListening = onAppEvent('quorvin:resource-changed', ({ targets }) =>
        refresher.queue(Array.isArray(targets) ? targets : [], ownSaveCount > 0),
      )
      const stopLooking = onAppEvent('quorvin:user-returned', () => {
        // Retry what couldn't be loaded. The notice about it stays until that succeeds.
        refresher.queue(failed, true)
        refresher.refreshOnReturn()
      })
      observe()

      return () => {
        handleChange = () => {}
        closing.abort()
        refresher.close()
        openPanels.delete(openPanel)
        clearInterval(timer)
        stopListening()
        stopLooking()
        show({ stale: false, kept: false })
      }
    },
  }
}

/** Returns a function that runs `work` in the next microtask, once for any number of calls. */
function batchCalls(work: () => void): () => void {
  let isPlanned = false
  return () => {
    if (isPlanned) return
    isPlanned = true
    queueMicrotask(() => {
      isPlanned = false
      work()
    })
  }
}
