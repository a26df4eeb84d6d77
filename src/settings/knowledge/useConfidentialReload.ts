import { useEffect, useRef, useState } from 'react'
import { confirmReload } from '../../kit/context/index.ts'

/** Gives the user time to read the success message before the page reloads. */
const RELOAD_DELAY_MS = 700

/**
 * Returns a function that reloads the page after Confidential Mode was turned on, because it
 * affects the whole app. The reload waits until there are no unsaved changes, or until the panel is
 * unmounted.
 */
export function useConfidentialReload(isUnsaved: boolean): () => void {
  const [isReloadPending, setReloadPending] = useState(false)
  const isPendingRef = useRef(false)
  useEffect(() => {
    if (!isReloadPending || isUnsaved) return undefined
    const timer = setTimeout(reloadPage, RELOAD_DELAY_MS)
    return () => clearTimeout(timer)
  }, [isReloadPending, isUnsaved])
  useEffect(
    () => () => {
      if (isPendingRef.current) reloadPage()
    },
    [],
  )
  return () => {
    isPendingRef.current = true
    setReloadPending(true)
  }
}

function reloadPage() {
  if (confirmReload()) window.location.reload()
}
