import { useState } from 'react'
import {
  useIncrementallyRenderedList,
  useLoad,
  useStableCallback,
} from '../../../kit/data/index.ts'
import type { RequestView } from '../../../kit/panels/index.ts'
import {
  getServiceRequestListQuery,
  hasRequestList,
  loadServiceRequests,
  type RequestFilters,
  type RequestSummary,
  type ServiceRequest,
} from '../requests.ts'

export type ServiceRequestInbox = ReturnType<typeof useServiceRequestInbox>

/** Loads the requests of the selected view. For the home view, loads only their totals. */
export function useServiceRequestInbox(view: RequestView, filters: RequestFilters) {
  const query = getServiceRequestListQuery(view, filters)
  const list = useLoad(
    ['service requests', query],
    (signal) => loadServiceRequests(query, signal),
    { enabled: view === 'home' || hasRequestList(view), reloadOn: ['service_requests'] },
  )
  const renderedRequests = useIncrementallyRenderedList(
    list.data?.requests ?? [],
    JSON.stringify(query),
  )
  const changeRequests = (update: (requests: ServiceRequest[]) => ServiceRequest[]) =>
    list.setData((current) => ({ ...current, requests: update(current.requests) }))
  return {
    list,
    renderedRequests,
    totals: useLastLoadedRequestTotals(list.data?.summary),
    markRequestAsRead: (id: number) =>
      changeRequests((requests) =>
        requests.map((request) =>
          request.id === id && !request.read_at
            ? { ...request, read_at: new Date().toISOString() }
            : request,
        ),
      ),
    /**
     * Removes a request from the list after it was archived, for example. If the user has switched
     * to another view since, only reloads the list.
     */
    removeRequest: useStableCallback((id: number, viewWhenRemoved: RequestView) => {
      // A stable callback always reads the latest values, so `view` is the view that is open when
      // the response arrives, not when the request was sent.
      const isSameViewOpen = view === viewWhenRemoved
      // The home view only shows totals.
      if (isSameViewOpen && view !== 'home')
        changeRequests((requests) => requests.filter((request) => request.id !== id))
      // Reload the list, because the totals above it still include the removed request.
      void list.reload()
    }),
  }
}

/**
 * Returns the totals of the service requests. While new ones are loading, returns the previous
 * ones.
 */
function useLastLoadedRequestTotals(loadedTotals: RequestSummary | undefined) {
  const [latest, setLatest] = useState(loadedTotals)
  if (loadedTotals && loadedTotals !== latest) setLatest(loadedTotals)
  return loadedTotals ?? latest
}
