import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { usePoll, type Loaded } from '../../../kit/data/index.ts'
import { getSession } from '../../../lib/session.ts'
import {
  getUnseenActivity,
  loadServiceRequest,
  markServiceRequestAs,
  type RequestActivity,
  type ServiceRequest,
} from '../requests.ts'

export type ServiceRequestUpdates = ReturnType<typeof useServiceRequestUpdates>

interface ServiceRequestUpdatesOptions {
  request: ServiceRequest
  /** Loads the request, and changes its displayed data. */
  requestLoad: Loaded<ServiceRequest>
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
  const { request, requestLoad, isFormOpen, onRead, onChanged } = options
  /**
   * Activity on the request that the user has seen. Automatically loaded entries of other users
   * don't count, because they may be outside of the viewport.
   */
  const [seenActivity, setSeenActivity] = useState(request.activity)
  const [isOutdated, setOutdated] = useState(false)
  const { markAsRead, waitForMarkAsRead } = useMarkAsRead(request, requestLoad, onRead)
  const { ignorePendingCheck } = useCheckForChangesByOthers(request.id, requestLoad, isFormOpen)

  async function loadLatestRequest(): Promise<ServiceRequest> {
    await requestLoad.refreshInBackground()
    return requestLoad.waitForData()
  }

  return {
    seenActivity,
    /** Whether the request couldn't be reloaded after a change. */
    isOutdated,
    /**
     * Reloads the request without unmounting it, so that input is kept. The user's own activity
     * counts as seen. Set `marksAsRead` if the change shows that the user is working on the request.
     */
    async reloadAfterChange({ marksAsRead }: { marksAsRead: boolean }) {
      // `request` is still the version from before the change.
      const activityBefore = request.activity
      ignorePendingCheck()
      if (marksAsRead) await markAsRead()
      onChanged()
      try {
        const { activity } = await loadLatestRequest()
        const ownActivity = getUnseenActivity(activity, activityBefore).filter(isByCurrentUser)
        setSeenActivity((current) => [...current, ...ownActivity])
        setOutdated(false)
      } catch {
        setOutdated(true)
      }
    },
    markActivityAsSeen: () => setSeenActivity(request.activity),
    waitForMarkAsRead,
  }
}

const isByCurrentUser = ({ user_name }: RequestActivity) => user_name === getSession().user?.name

/** Marks the request as read when it opens. `onRead` is called when this is saved. */
function useMarkAsRead(
  request: ServiceRequest,
  requestLoad: Loaded<ServiceRequest>,
  onRead: () => void,
) {
  /** If this can't be saved, the request stays unread. */
  async function markAsRead() {
    if (request.read_at) return
    const setReadAt = (read_at: string) =>
      requestLoad.setData((current) => ({ ...current, read_at }))
    setReadAt(new Date().toISOString())
    try {
      await markServiceRequestAs(request.id, 'mark-read')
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
  return {
    markAsRead,
    /** Resolves when the opened request has been marked as read, or that has failed. */
    waitForMarkAsRead: async () => pendingMarkAsRead.current,
  }
}

/**
 * Checks regularly whether someone else has replied while a form is open. The user's input is kept,
 * even if the request was deleted.
 */
function useCheckForChangesByOthers(
  id: ServiceRequest['id'],
  requestLoad: Loaded<ServiceRequest>,
  isFormOpen: boolean,
) {
  /** Number of changes that the user has made. Only used to find out whether there was another. */
  const changeCount = useRef(0)

  async function loadChangesByOthers(signal: AbortSignal) {
    const countBefore = changeCount.current
    const shownRequest = await requestLoad.waitForData()
    const latest = await loadServiceRequest(id, signal)
    // The loaded version may be outdated. Ignore it if the user has changed the request since the
    // check started, even if that isn't displayed yet, or if the displayed version was replaced.
    if (countBefore === changeCount.current)
      requestLoad.setData((current) => (current === shownRequest ? latest : current))
  }
  usePoll(loadChangesByOthers, { everyMs: 15_000, firstRun: 'now', enabled: isFormOpen })

  return {
    /** Call this after a change by the user, before sending any other request. */
    ignorePendingCheck() {
      changeCount.current++
    },
  }
}
