import { useEffect, useState } from 'react'
import { ImageProgress } from '../../../kit/ui/index.ts'

/** Delay before a loading message appears, so that it doesn't flicker if the response is fast. */
const SHOWN_AFTER_MS = 800

/** Shows a message while the user waits, but only if it takes longer than usual. */
export function SlowWorkNotice({ label }: { label: string }) {
  const [isLong, setLong] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setLong(true), SHOWN_AFTER_MS)
    return () => clearTimeout(timer)
  }, [])
  return isLong && <ImageProgress label={label} />
}
