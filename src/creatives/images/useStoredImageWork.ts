import { useEffect, useRef, useState } from 'react'
import {
  buildNewImageWork,
  claimImageDraftOwnership,
  readStoredImageWork,
  storeImageWorkInBrowser,
  type ImageWork,
} from './storedWork.ts'

export type StoredImageWork = ReturnType<typeof useStoredImageWork>

/**
 * The picture that the user is working on, stored in the browser after every change. If the panel is
 * closed while a picture is being generated, it still stores the result, unless the user has
 * discarded the picture or continued it in a reopened panel.
 */
export function useStoredImageWork(scope: string) {
  const [work, setWork] = useState(() => readStoredImageWork(scope) ?? buildNewImageWork())
  const latestWork = useRef(work)
  // A reopened panel claims the stored picture in the same way. Discarding the picture claims it,
  // too, so that a closed panel can't store it again.
  const [isStillOwner] = useState(() => claimImageDraftOwnership(scope))
  const hasUnmounted = useRef(false)
  useEffect(() => {
    hasUnmounted.current = false
    return () => void (hasUnmounted.current = true)
  }, [])

  const isPanelClosed = () => hasUnmounted.current

  /**
   * Returns whether to ignore late responses. An open panel always applies and stores them. A closed
   * one only does while the picture still belongs to it.
   */
  const isAbandoned = () => isPanelClosed() && !isStillOwner()

  return {
    work,
    /** Returns the current values in functions that run later than the render, such as requests. */
    getLatestWork: () => latestWork.current,
    isAbandoned,
    isPanelClosed,
    /** Stores changes immediately, so that nothing is lost if the browser tab is closed. */
    updateAndStore(changes: Partial<ImageWork>) {
      latestWork.current = { ...latestWork.current, ...changes }
      setWork(latestWork.current)
      if (!isAbandoned()) storeImageWorkInBrowser(scope, latestWork.current)
    },
  }
}
