import { useEffect, useState } from 'react'
import { isFocusFree } from '../../../../kit/ui/index.ts'

/** Whoever comes back from an editor stands where they opened it. */
export function useReturn() {
  const [opener] = useState(() => document.activeElement)
  useEffect(
    () => () => {
      if (opener instanceof HTMLElement && isFocusFree()) opener.focus({ preventScroll: true })
    },
    [opener],
  )
}
