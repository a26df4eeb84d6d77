import { useEffect, useEffectEvent, useRef } from 'react'
import type { Loaded } from '../../../kit/data/index.ts'
import { markServiceRequestAs, type ServiceRequest } from '../requests.ts'

/** Marks the request as read when it opens. `onRead` is called when this is saved. */
export function useMarkAsRead(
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
