import { listen } from '../../lib/events.ts'
import { hasEdits, type Adapter } from './adapters.ts'
import { observations, openPanels } from './page.ts'
import { createRefresher, type Notices } from './refresher.ts'
import { capturePanel, reportPanel, type PanelSubject } from './report.ts'
import { keepScroll } from './scroll.ts'

/** One place in which a panel opens and closes, with the adapters of what it shows. */
export interface Workspace {
  /** Puts the adapter last: the order is that of their latest renders. */
  setAdapter(owner: object, adapter: Adapter): void
  removeAdapter(owner: object): void
  /** Something is typed or being saved: what is shown stays until then. */
  hasEdits(): boolean
  /** What changes until the returned function runs is the panel's own doing. */
  beginSave(): () => void
  /** These resources have been loaded, however that came: nothing is left to say about them. */
  markLoaded(targets: readonly string[]): void
  /** Makes the panel known to the assistant and keeps it current until the returned function runs. */
  open(host: WorkspaceHost): () => void
}

export interface WorkspaceNotices extends Notices {
  /** Something else was to be opened, and the edit here was left as it is. */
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
  let saves = 0
  let changed = () => {}
  /** Outlives a closing, as does the notice about it. */
  let failed: readonly string[] = []
  let show = (_: Partial<WorkspaceNotices>) => {}

  return {
    setAdapter(owner, adapter) {
      adapters.delete(owner)
      adapters.set(owner, adapter)
      changed()
    },
    removeAdapter(owner) {
      adapters.delete(owner)
      changed()
    },
    hasEdits: () => hasEdits([...adapters.values()]),
    beginSave() {
      saves++
      return () => {
        saves--
      }
    },
    markLoaded(targets) {
      const left = failed.filter((target) => !targets.includes(target))
      if (left.length < failed.length) show({ failed: left })
    },
    open({ root, subject, show: tell }) {
      show = (notices) => {
        failed = notices.failed ?? failed
        tell(notices)
      }
      const closing = new AbortController()
      const current = () => [...adapters.values()]
      const refresher = createRefresher({
        adapters: current,
        show,
        keepScroll: () => keepScroll(root),
        onSettled: () => observe(),
      })
      const report = () => reportPanel(subject(), current(), refresher.isPending())
      const observe = once(() => {
        if (!closing.signal.aborted && !document.hidden) observations.record(report())
      })
      let tellsKept = false
      let holdsText = () => false
      const lookForKept = () => {
        const kept = hasEdits(current()) || holdsText()
        if (kept !== tellsKept) show({ kept })
        tellsKept = kept
      }
      const openPanel = {
        report,
        capture: () => capturePanel(report(), subject(), root),
        showKeptNotice(holds: () => boolean) {
          holdsText = holds
          lookForKept()
        },
        refresh() {
          if (!hasEdits(current())) refresher.queue(current().flatMap(({ targets }) => targets))
        },
      }

      changed = () => {
        observe()
        if (tellsKept) lookForKept()
        refresher.resume()
      }
      openPanels.add(openPanel)
      const timer = setInterval(changed, OBSERVE_EVERY_MS)
      document.addEventListener('visibilitychange', changed, closing)
      const stopListening = listen('quorvin:resource-changed', ({ targets }) =>
        refresher.queue(Array.isArray(targets) ? targets : [], saves > 0),
      )
      const stopLooking = listen('quorvin:user-returned', () => {
        // What is called old stays so until it has come.
        refresher.queue(failed, true)
        refresher.lookAgain()
      })
      observe()

      return () => {
        changed = () => {}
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

/** Many calls in one turn run the work once, at its end. */
function once(work: () => void): () => void {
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
