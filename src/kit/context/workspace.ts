import { onAppEvent } from '../../lib/events.ts'
import { hasEdits, type Adapter } from './adapters.ts'
import { observations, openPanels } from './sharedState.ts'
import { createRefresher, type Notices } from './refresher.ts'
import { capturePanel, reportPanel, type PanelSubject } from './report.ts'
import { trackScroll } from './scroll.ts'

/**
 * Connects one panel to the assistant and to changes of its data, through the adapters of its
 * parts.
 */
export interface Workspace {
  /** Moves the adapter to the end: they are ordered by their latest render. */
  setAdapter(owner: object, adapter: Adapter): void
  removeAdapter(owner: object): void
  /** Whether any input is unsaved or being saved. Until that ends, the panel isn't refreshed. */
  hasEdits(): boolean
  /** Until the returned function is called, changed resources count as the panel's own changes. */
  beginSave(): () => void
  /** These resources were loaded in another way: hides the notice that they couldn't be. */
  markLoaded(targets: readonly string[]): void
  /**
   * Makes the panel known to the assistant and keeps its data current. Returns a function that ends
   * this.
   */
  open(host: WorkspaceHost): () => void
}

export interface WorkspaceNotices extends Notices {
  /** Something else wasn't opened, because this panel has unsaved edits. */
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
  /** Kept while the panel is closed, because the notice about it stays, too. */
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
      const current = () => [...adapters.values()]
      const refresher = createRefresher({
        adapters: current,
        show,
        trackScroll: () => trackScroll(root),
        onSettled: () => observe(),
      })
      const report = () => reportPanel(subject(), current(), refresher.isPending())
      const observe = batchCalls(() => {
        if (!closing.signal.aborted && !document.hidden) observations.record(report())
      })
      let isNoticeShown = false
      let hasUnsavedText = () => false
      const updateUnsavedNotice = () => {
        const kept = hasEdits(current()) || hasUnsavedText()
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
          if (!hasEdits(current())) refresher.queue(current().flatMap(({ targets }) => targets))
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

/** However often the returned function is called, `work` runs once, in the next microtask. */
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
