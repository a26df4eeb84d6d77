import { createHttpClient } from '../../lib/http.ts'
import { toTextOrEmpty } from '../../lib/read.ts'
import { getSession } from '../../lib/session.ts'
import { getByteLength } from '../../lib/text.ts'
import { WORKSPACE_PANELS } from '../../lib/panels.ts'
import type { PanelFacts } from './facts.ts'
import type { PanelReport } from './report.ts'

/**
 * Records of a connected system that a panel displays, such as emails, in the format that is sent
 * to the service.
 */
interface PanelObservation extends ObservedPanel {
  actor_id: number
  schema: 'qv_panel_observation_v1'
  thread_id: number | null
  captured_at_ms: number
}

interface ObservedPanel {
  panel: string
  views: { [Fact in 'view' | 'selected' | 'filters' | 'observation']: PanelFacts[Fact] }[]
}

/**
 * Whether the assistant can look up ("recall") the records that a panel displays, and by which ID.
 */
export interface Recall {
  observation_id: string | null
  recall_status: 'saved' | 'unavailable' | 'pending' | 'not_recorded'
}

interface QueuedObservation {
  /** Identifies the displayed records, the user and the conversation. */
  key: string
  payload: PanelObservation
  attempts: number
}

const OBSERVED_PANELS: readonly string[] = ['calendar', 'email_inbox', ...WORKSPACE_PANELS]
const SAVED_FOR_MS = 300_000
const MAX_SAVED = 100
const MAX_BYTES = 1_900_000
const MAX_ATTEMPTS = 3
const TIMEOUT_MS = 8000

const request = createHttpClient({ fallbackMessage: 'The displayed records could not be saved.' })

export function createPanelObservationQueue() {
  const queue: QueuedObservation[] = []
  const saved = new Map<string, { id: string; at: number }>()
  let threadId: number | null = null
  /** Also true if the last records were too large to be sent. */
  let hasLastSaveFailed = false
  let flushing: Promise<void> | null = null

  function queuePanelObservation(report: PanelReport): void {
    const observed = observableViews(report)
    if (!observed) return
    const key = getObservationKey(observed)
    if (getRecentlySavedObservationId(key) !== null || queue.some((waiting) => waiting.key === key))
      return
    const actor = Number(getSession().user?.id)
    if (!actor) return
    const payload: PanelObservation = {
      actor_id: actor,
      schema: 'qv_panel_observation_v1',
      thread_id: threadId,
      captured_at_ms: Date.now(),
      ...observed,
    }
    if (getByteLength(JSON.stringify(payload)) > MAX_BYTES) {
      hasLastSaveFailed = true
      return
    }
    queue.push({ key, payload, attempts: 0 })
    void flushObservationQueue()
  }

  function flushObservationQueue(): Promise<void> {
    flushing ??= sendQueuedObservations().then(() => {
      flushing = null
      // Entries that couldn't be sent don't start another attempt: they wait until the queue is
      // flushed again.
      const hasNewEntries = queue.some(({ attempts }) => attempts === 0)
      if (hasNewEntries) void flushObservationQueue()
    })
    return flushing
  }

  async function sendQueuedObservations() {
    // An entry that fails moves to the end of the queue. It has to wait for the next flush, so this
    // loop uses a copy of the queue.
    for (const entry of [...queue]) {
      const isSent = await sendPanelObservation(entry)
      queue.shift() // This removes `entry`.
      if (!isSent && ++entry.attempts < MAX_ATTEMPTS) queue.push(entry)
    }
  }

  async function sendPanelObservation({ key, payload }: QueuedObservation): Promise<boolean> {
    try {
      const answer = await request('/api/panel-observations', {
        method: 'POST',
        json: payload,
        timeoutMs: TIMEOUT_MS,
      })
      const id = toTextOrEmpty(answer['id'])
      if (id) rememberObservationId(key, id)
      return true
    } catch {
      hasLastSaveFailed = true
      return false
    }
  }

  function rememberObservationId(key: string, id: string) {
    hasLastSaveFailed = false
    saved.delete(key)
    saved.set(key, { id, at: Date.now() })
    const [oldest] = saved.keys()
    if (saved.size > MAX_SAVED && oldest !== undefined) saved.delete(oldest)
  }

  function getRecentlySavedObservationId(key: string): string | null {
    const entry = saved.get(key)
    return entry && Date.now() - entry.at < SAVED_FOR_MS ? entry.id : null
  }

  const getObservationKey = (observed: ObservedPanel) =>
    JSON.stringify([getSession().user?.id ?? null, threadId, observed])

  return {
    /** Sets the conversation that newly displayed records belong to. */
    setThread(id: number | null) {
      threadId = id
    },
    /**
     * Queues the records that the panel displays for sending to the service, unless the service has
     * recently received them.
     */
    record: queuePanelObservation,
    /** Resolves when every queued entry has been sent or has failed. Never rejects. */
    flush: flushObservationQueue,
    /** Returns whether the assistant can look up the panel's records, and by which ID. */
    getRecallStatus(report: PanelReport): Recall {
      const observed = observableViews(report)
      const id = observed && getRecentlySavedObservationId(getObservationKey(observed))
      if (id !== null) return { observation_id: id, recall_status: 'saved' }
      const status = hasLastSaveFailed ? 'unavailable' : observed ? 'pending' : 'not_recorded'
      return { observation_id: null, recall_status: status }
    },
  }
}

export type Observations = ReturnType<typeof createPanelObservationQueue>

/**
 * Returns the views whose records can be sent to the service. Null while the panel is loading, has
 * unsaved edits or shows sample data.
 */
function observableViews(report: PanelReport): ObservedPanel | null {
  const { panel, views, has_unsaved_edits, refresh_pending } = report
  if (!OBSERVED_PANELS.includes(panel) || has_unsaved_edits || refresh_pending) return null
  if (views.some((view) => view.loading || view.dirty || view.selected?.['preview'] === 'sample'))
    return null
  const observed = views.filter(({ observation }) => observation)
  if (observed.length === 0) return null
  return {
    panel,
    views: observed.map(({ view, selected, filters, observation }) => ({
      view,
      selected,
      filters,
      observation,
    })),
  }
}
