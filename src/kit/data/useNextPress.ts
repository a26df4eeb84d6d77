import { useEffect, useRef } from 'react'
import { useStableCallback } from './useStableCallback.ts'

/**
 * What is pressed while something is at work counts, and follows once that has ended and is drawn:
 *
 *     const pressNext = useNextPress<'save'>(isSaving, () => void save())
 *
 * The last press holds; `null` takes it back.
 */
export function useNextPress<Press>(
  isBusy: boolean,
  follow: (pressed: Press) => void,
): (pressed: Press | null) => void {
  const next = useRef<Press | null>(null)
  const goOn = useStableCallback(() => {
    const pressed = next.current
    next.current = null
    if (pressed !== null) follow(pressed)
  })
  useEffect(() => {
    if (!isBusy) goOn()
  }, [isBusy, goOn])
  return useStableCallback((pressed) => void (next.current = pressed))
}
