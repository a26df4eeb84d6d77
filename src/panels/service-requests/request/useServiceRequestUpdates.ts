import { useState } from 'react'
import type { Loaded } from '../../../kit/data/index.ts'
import { getSession } from '../../../lib/session.ts'
import { getUnseenActivity, type RequestActivity, type ServiceRequest } from '../requests.ts'
import { useCheckForChangesByOthers } from './useCheckForChangesByOthers.ts'
import { useMarkAsRead } from './useMarkAsRead.ts'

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
  const { markAsRead, waitForMarkAsRead } = useMarkAsRead(request, requestLoad, onRead)
  const { ignorePendingCheck } = useCheckForChangesByOthers(request.id, requestLoad, isFormOpen)
  /**
   * Activity on the request that the user has seen. Automatically loaded entries of other users
   * don't count, because they may be outside of the viewport.
   */
  const [seenActivity, setSeenActivity] = useState(request.activity)
  const [isOutdated, setOutdated] = useState(false)

  /**
   * Reloads the request without unmounting it, so that input is kept. The user's own activity
   * counts as seen. Set `marksAsRead` if the change shows that the user is working on the request.
   */
  async function reloadAfterChange({ marksAsRead }: { marksAsRead: boolean }) {
    const activityBeforeChange = request.activity
    ignorePendingCheck()
    if (marksAsRead) await markAsRead()
    onChanged()
    try {
      await requestLoad.refreshInBackground()
      const { activity: latestActivity } = await requestLoad.waitForData()
      const newActivity = getUnseenActivity(latestActivity, activityBeforeChange)
      const ownActivity = newActivity.filter(isByCurrentUser)
      setSeenActivity((current) => [...current, ...ownActivity])
      setOutdated(false)
    } catch {
      setOutdated(true)
    }
  }

  return {
    waitForMarkAsRead,
    seenActivity,
    markActivityAsSeen: () => setSeenActivity(request.activity),
    reloadAfterChange,
    /** Whether the request couldn't be reloaded after a change. */
    isOutdated,
  }
}

const isByCurrentUser = ({ user_name }: RequestActivity) => user_name === getSession().user?.name
