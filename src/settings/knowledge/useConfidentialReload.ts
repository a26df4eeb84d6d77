import { useEffect, useRef, useState } from 'react'
import { confirmReload } from '../../kit/context/index.ts'

/** Time to read the message before the page reloads. */
const RELOAD_DELAY_MS = 700

/**
 * Reloads the page after Confidential Mode was turned on, because every part of the app has to
 * follow the new rules. Waits until there are no unsaved changes, or until the panel is gone.
 */
export function useConfidentialReload(isUnsaved: boolean): () => void {
  const [isReloadPending, setReloadPending] = useState(false)
  const isPendingRef = useRef(false)
  useEffect(() => {
    if (!isReloadPending || isUnsaved) return undefined
    const timer = setTimeout(reload, RELOAD_DELAY_MS)
    return () => clearTimeout(timer)
  }, [isReloadPending, isUnsaved])
  useEffect(
    () => () => {
      if (isPendingRef.current) reload()
    },
    [],
  )
  return () => {
    isPendingRef.current = true
    setReloadPending(true)
  }
}

function reload() {
  if (confirmReload()) window.location.reload()
}
