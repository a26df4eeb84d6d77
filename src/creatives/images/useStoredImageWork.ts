import { useEffect, useRef, useState } from 'react'
import {
  buildNewImageWork,
  claimImageWorkOwnership,
  readStoredImageWork,
  storeImageWorkInBrowser,
  type ImageWork,
} from './storedWork.ts'

/**
 * Returns the brief and the latest request of the picture that the user is working on, and stores
 * them in the browser after every change. This continues after the panel was closed, because a
 * picture may still be generated.
 */
export function useStoredImageWork(scope: string) {
  const [work, setWork] = useState(() => readStoredImageWork(scope) ?? buildNewImageWork())
  const latestWork = useRef(work)
  const isPanelClosed = useIsUnmounted()
  const [checkIsOwner] = useState(() => claimImageWorkOwnership(scope))

  /**
   * Returns whether results still matter. They always do while the panel is open, and afterwards
   * only if the user hasn't discarded the picture or continued it in a reopened panel.
   */
  const isWorkStillNeeded = () => !isPanelClosed() || checkIsOwner()

  return {
    work,
    /** Returns the current values in functions that run later than the render, such as requests. */
    getLatestWork: () => latestWork.current,
    /** Stores changes immediately, so that nothing is lost if the browser tab is closed. */
    updateAndStore(changes: Partial<ImageWork>) {
      latestWork.current = { ...latestWork.current, ...changes }
      setWork(latestWork.current)
      if (isWorkStillNeeded()) storeImageWorkInBrowser(scope, latestWork.current)
    },
    isWorkStillNeeded,
    isPanelClosed,
  }
}

/** Returns a function that checks whether the component has unmounted. */
function useIsUnmounted(): () => boolean {
  const isUnmounted = useRef(false)
  useEffect(() => {
    // Hot reloading during development runs the cleanup without unmounting the component.
    isUnmounted.current = false
    return () => void (isUnmounted.current = true)
  }, [])
  return () => isUnmounted.current
}
