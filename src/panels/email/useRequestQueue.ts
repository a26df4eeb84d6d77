import { useRef } from 'react'
import { useBackgroundSaves } from '../../kit/data/index.ts'

/**
 * Sends requests one after the other, so that the user can clear a list without waiting. While some
 * are pending, the browser asks before the page closes.
 */
export function useRequestQueue() {
  const lastRequest = useRef<Promise<unknown>>(Promise.resolve())
  const backgroundSaves = useBackgroundSaves()
  return <Result>(work: () => Promise<Result>): Promise<Result> => {
    const request = lastRequest.current.then(work)
    lastRequest.current = request.catch(() => {})
    return backgroundSaves.save(() => request)
  }
}
