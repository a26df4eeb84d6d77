import { useRef } from 'react'
import { useBackgroundSaves } from '../../kit/data/index.ts'

/**
 * Whoever clears a list doesn't wait, but the service gets one request at a time. While some wait for
 * their turn, the browser asks before the page goes.
 */
export function useTurns() {
  const last = useRef<Promise<unknown>>(Promise.resolve())
  const backgroundSaves = useBackgroundSaves()
  return <Result>(work: () => Promise<Result>): Promise<Result> => {
    const turn = last.current.then(work)
    last.current = turn.catch(() => {})
    return backgroundSaves.save(() => turn)
  }
}
