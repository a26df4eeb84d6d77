import { useEffect, useRef, useState } from 'react'
import { confirmReload } from '../../kit/context/index.ts'

/** Time to read the message before the page reloads. */
const READING_MS = 700

/**
 * Reloads the page after Confidential Mode was turned on, because every part of the app has to
 * follow the new rules. Waits until there are no unsaved changes, or until the panel is gone.
 */
export function useConfidentialReload(isUnsaved: boolean): () => void {
  const [isDue, setDue] = useState(false)
  const due = useRef(false)
  useEffect(() => {
    if (!isDue || isUnsaved) return undefined
    const timer = setTimeout(reload, READING_MS)
    return () => clearTimeout(timer)
  }, [isDue, isUnsaved])
  useEffect(
    () => () => {
      if (due.current) reload()
    },
    [],
  )
  return () => {
    due.current = true
    setDue(true)
  }
}

function reload() {
  if (confirmReload()) window.location.reload()
}
