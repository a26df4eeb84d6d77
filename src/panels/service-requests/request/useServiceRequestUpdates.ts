import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { usePoll, type Loaded } from '../../../kit/data/index.ts'
import { session } from '../../../lib/session.ts'
import {
  getUnseenActivity,
  loadServiceRequest,
  markServiceRequestAs,
  type ServiceRequest,
} from '../requests.ts'

interface ServiceRequestUpdatesOptions {
  request: ServiceRequest
  record: Loaded<ServiceRequest>
  isFormOpen: boolean
  onRead: () => void
  /** Called after each change to the request. */
  onChanged: () => void
}

/**
 * Marks an opened request as read, and keeps it up to date: after the user's own changes and, while
 * a form is open, after changes by others.
 */
export function useServiceRequestUpdates(options: ServiceRequestUpdatesOptions) {
  const { request, record, isFormOpen, onRead, onChanged } = options
  const { id } = request
  /**
   * Activity on the request that the user has seen. Automatically loaded entries of other users
   * don't count, because they may be outside of the viewport.
   */
  const [seenActivity, setSeenActivity] = useState(request.activity)
  const [isOutdated, setOutdated] = useState(false)
  /** Number of changes that the user has made. Only used to find out whether there was another. */
  const changeCount = useRef(0)

  /** If this can't be saved, the request stays unread. */
  async function markAsRead() {
    if (request.read_at) return
    const setReadAt = (read_at: string) => record.change((current) => ({ ...current, read_at }))
    setReadAt(new Date().toISOString())
    try {
      await markServiceRequestAs(id, 'mark-read')
    } catch {
      return setReadAt('')
    }
    onRead()
  }
  const markAsReadOnOpen = useEffectEvent(markAsRead)
  const pendingMarkAsRead = useRef<Promise<void>>(undefined)
  useEffect(() => {
    pendingMarkAsRead.current = markAsReadOnOpen()
  }, [])

  /**
   * Checks whether someone else has replied while a form is open. The user's input is kept, even if
   * the request was deleted.
   */
  async function loadChangesByOthers(signal: AbortSignal) {
    const changesBefore = changeCount.current
    const shownRequest = await record.current()
    const latest = await loadServiceRequest(id, signal)
    // Ignore the loaded version if the user has changed this service request since the check
    // started, because it may be outdated.
    if (changesBefore === changeCount.current)
      record.change((current) => (current === shownRequest ? latest : current))
  }
  usePoll(loadChangesByOthers, { everyMs: 15_000, firstRun: 'now', enabled: isFormOpen })

  return {
    seenActivity,
    /** Whether the request couldn't be reloaded after a change. */
    isOutdated,
    /**
     * Reloads the request without unmounting it, so that input is kept. The user's own activity
     * counts as seen.
     */
    async reloadAfterChange({ marksAsRead }: { marksAsRead: boolean }) {
      // Increase this before the first request, so that `loadChangesByOthers` ignores a version that
      // it requested before the change.
      changeCount.current++
      if (marksAsRead) await markAsRead()
      onChanged()
      try {
        await record.refresh(() => true)
        const { activity } = await record.current()
        const ownName = session().user?.name
        const ownActivity = getUnseenActivity(activity, request.activity).filter(
          ({ user_name }) => user_name === ownName,
        )
        setSeenActivity((current) => [...current, ...ownActivity])
        setOutdated(false)
      } catch {
        setOutdated(true)
      }
    },
    markActivityAsSeen: () => setSeenActivity(request.activity),
    /** Resolves when the request has been marked as read, or that has failed. */
    waitForMarkAsRead: async () => pendingMarkAsRead.current,
  }
}
