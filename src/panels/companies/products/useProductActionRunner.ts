import { useEffect, useRef, useState } from 'react'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'

/** An action that the user starts with a button. */
export type ProductAction = 'refresh' | 'find duplicates' | 'remove duplicates' | 'undo removal'

export type RunProductAction = (
  name: ProductAction | 'background refresh',
  work: (signal: AbortSignal) => Promise<unknown>,
) => Promise<boolean>

/**
 * Runs the actions that reload or clean up the price book, one at a time. Actions of the user
 * cancel a refresh in the background.
 */
export function useProductActionRunner() {
  const [runningAction, setRunningAction] = useState<ProductAction | null>(null)
  const [error, setError] = useState<{ text: string; isFromBackground: boolean } | null>(null)
  const currentRun = useRef<{ controller: AbortController; isInBackground: boolean } | null>(null)
  useEffect(() => () => currentRun.current?.controller.abort(), [])

  /** Returns whether the action succeeded. Returns false if another one is running. */
  const run: RunProductAction = async (name, work) => {
    const isInBackground = name === 'background refresh'
    const previousRun = currentRun.current
    const canStart = !previousRun || (previousRun.isInBackground && !isInBackground)
    if (!canStart) return false
    previousRun?.controller.abort()
    const controller = new AbortController()
    const ownRun = { controller, isInBackground }
    currentRun.current = ownRun
    setRunningAction(isInBackground ? null : name)
    try {
      await work(controller.signal)
      setError((current) => {
        // A successful refresh in the background doesn't clear the error of a user's action.
        const isErrorOfUserAction = current !== null && !current.isFromBackground
        return isInBackground && isErrorOfUserAction ? current : null
      })
      return true
    } catch (failure) {
      if (!controller.signal.aborted)
        setError({ text: getErrorMessage(failure), isFromBackground: isInBackground })
      return false
    } finally {
      if (currentRun.current === ownRun) {
        currentRun.current = null
        setRunningAction(null)
      }
    }
  }
  return { runningAction, error: error?.text, run }
}
