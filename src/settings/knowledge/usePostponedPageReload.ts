import { useEffect, useRef, useState } from 'react'
import { confirmReloadOnIos } from '../../kit/context/index.ts'

/** Gives the user time to read the success message before the page reloads. */
const RELOAD_DELAY_MS = 700

/**
 * Returns a function that reloads the page after Confidential Mode was turned on, because it
 * affects the whole app. The reload waits until there are no unsaved changes, or until the panel is
 * unmounted.
 */
export function usePostponedPageReload(hasUnsavedChanges: boolean): () => void {
  const [isReloadPending, setReloadPending] = useState(false)
  const isPendingRef = useRef(false)
  useEffect(() => {
    if (!isReloadPending || hasUnsavedChanges) return undefined
    const timer = setTimeout(confirmAndReloadPage, RELOAD_DELAY_MS)
    return () => clearTimeout(timer)
  }, [isReloadPending, hasUnsavedChanges])
  useEffect(
    () => () => {
      if (isPendingRef.current) confirmAndReloadPage()
    },
    [],
  )
  return () => {
    isPendingRef.current = true
    setReloadPending(true)
  }
}

function confirmAndReloadPage() {
  if (confirmReloadOnIos()) window.location.reload()
}
