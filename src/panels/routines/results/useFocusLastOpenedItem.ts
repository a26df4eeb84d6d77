import { useLayoutEffect, useRef } from 'react'
import { isFocusLostOrOnFallback } from '../../../kit/ui/index.ts'

/** When the user returns from a report, scrolls to the item that opened it and focuses it. */
export function useFocusLastOpenedItem(wasLastOpened: boolean) {
  const element = useRef<HTMLButtonElement>(null)
  const shouldFocus = useRef(wasLastOpened)
  useLayoutEffect(() => {
    if (!shouldFocus.current) return
    element.current?.scrollIntoView({ block: 'center' })
    if (isFocusLostOrOnFallback()) element.current?.focus({ preventScroll: true })
  }, [])
  return element
}
