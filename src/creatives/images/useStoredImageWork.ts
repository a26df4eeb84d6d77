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
  const [isOwner] = useState(() => claimImageDraftOwnership(scope))
  const isUnmounted = useRef(false)
  useEffect(() => {
    isUnmounted.current = false
    return () => void (isUnmounted.current = true)
  }, [])

  /** Returns whether a closed panel no longer owns the picture. It then ignores late responses. */
  const isAbandoned = () => isUnmounted.current && !isOwner()

  return {
    work,
    /** Returns the current values in functions that run later than the render, such as requests. */
    getLatestWork: () => latestWork.current,
    isAbandoned,
    isUnmounted: () => isUnmounted.current,
    /** Stores changes immediately, so that nothing is lost if the browser tab is closed. */
    updateAndStore(changes: Partial<ImageWork>) {
      latestWork.current = { ...latestWork.current, ...changes }
      setWork(latestWork.current)
      if (!isAbandoned()) storeImageWorkInBrowser(scope, latestWork.current)
    },
  }
}
