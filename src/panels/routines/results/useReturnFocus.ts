import { useLayoutEffect, useRef } from 'react'
import { isFocusFree } from '../../../kit/ui/index.ts'

/** Whoever comes back from a report goes on where it was listed. */
export function useReturnFocus(isLastRead: boolean) {
  const place = useRef<HTMLButtonElement>(null)
  const wasRead = useRef(isLastRead)
  useLayoutEffect(() => {
    if (!wasRead.current) return
    place.current?.scrollIntoView({ block: 'center' })
    if (isFocusFree()) place.current?.focus({ preventScroll: true })
  }, [])
  return place
}
