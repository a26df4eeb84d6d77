import { useEffect, useRef, useState } from 'react'
import { confirmReload } from '../../kit/context/index.ts'

/** The news can be read before the page goes. */
const READING_MS = 700

/**
 * Every part of the app has to work under the new rules, so the page loads anew once Confidential
 * Mode is on: as soon as nothing unsaved would be lost, at the latest when the panel is gone.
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
