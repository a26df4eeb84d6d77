import { useEffect, useRef, useState } from 'react'
import {
  buildNewImageWork,
  claimImageDraftOwnership,
  readStoredImageWork,
  storeImageWorkInBrowser,
  type ImageWork,
} from './storedWork.ts'

export type ImageWorkStore = ReturnType<typeof useStoredImageWork>

/**
 * Returns the brief and the latest request of the picture that the user is working on, and stores
 * them in the browser after every change.
 *
 * If the panel is closed while a picture is being generated, it still stores the result, unless the
 * user has discarded the picture or continued it in a reopened panel.
 */
export function useStoredImageWork(scope: string) {
  const [work, setWork] = useState(() => readStoredImageWork(scope) ?? buildNewImageWork())
  const latestWork = useRef(work)
  // The stored picture belongs to the panel that was opened last. Once the user reopens the panel
  // or discards the picture, this instance is no longer its owner.
  const [isStillOwner] = useState(() => claimImageDraftOwnership(scope))
  const hasUnmounted = useRef(false)
  useEffect(() => {
    // Hot reloading during development runs the cleanup without unmounting the component.
    hasUnmounted.current = false
    return () => void (hasUnmounted.current = true)
  }, [])

  const isPanelClosed = () => hasUnmounted.current

  /**
   * Returns whether to ignore late responses. An open panel always applies and stores them. A closed
   * one only does while it still owns the stored picture.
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
