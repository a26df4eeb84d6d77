import { useRef } from 'react'
import { useBackgroundSaveTracker } from '../../kit/data/index.ts'

/**
 * Returns a function that sends requests one after the other, so that the user can clear a list by
 * clicking several buttons without waiting. While requests are pending, the browser asks before the
 * page closes.
 */
export function useRequestQueue() {
  const lastRequest = useRef<Promise<unknown>>(Promise.resolve())
  const backgroundSaves = useBackgroundSaveTracker()
  return <Result>(sendRequest: () => Promise<Result>): Promise<Result> => {
    const request = lastRequest.current.then(sendRequest)
    lastRequest.current = request.catch(() => {})
    return backgroundSaves.trackSave(() => request)
  }
}
