import { useEffect, useState } from 'react'
import { ImageProgress } from '../../../kit/ui/index.ts'

/** What quick answers would only make flicker. */
const SHOWN_AFTER_MS = 800

/** Says what takes a while, once it does. */
export function LongWork({ label }: { label: string }) {
  const [isLong, setLong] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setLong(true), SHOWN_AFTER_MS)
    return () => clearTimeout(timer)
  }, [])
  return isLong && <ImageProgress label={label} />
}
