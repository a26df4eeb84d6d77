import { useEffect, useEffectEvent } from 'react'
import { onAppEvent } from '../../../lib/events.ts'

/*
 * Links from the super admin pages open the QA Inspector, for a certain review (`qa_review` in the
 * page's URL) or without one (`qa_live`). The Bug Reports panel also opens reviews, with an event.
 */

export const isInspectorRequested = (): boolean =>
  getReviewIdFromUrl() !== undefined || getQuery().get('qa_live') === '1'

/** Calls `onRequest` with the id of each review that is requested by a link or an event. */
export function useRequestedReview(onRequest: (reviewId: string) => void) {
  const handleRequest = useEffectEvent(onRequest)
  useEffect(() => {
    const reviewId = getReviewIdFromUrl()
    if (reviewId) handleRequest(reviewId)
    removeRequestFromUrl()
    return onAppEvent('qv:qa-replay-review', ({ uuid }) => {
      if (uuid) handleRequest(uuid)
    })
  }, [])
}

const getQuery = () => new URL(location.href).searchParams

const getReviewIdFromUrl = () => getQuery().get('qa_review')?.trim() || undefined

function removeRequestFromUrl() {
  const address = new URL(location.href)
  const { searchParams: query } = address
  if (!query.has('qa_review') && !query.has('qa_live')) return
  query.delete('qa_review')
  query.delete('qa_live')
  history.replaceState(history.state, '', address)
}
