import { useEffect, useEffectEvent } from 'react'

/** Looks again whenever the user comes back to the page: `useWindowFocus(kits.reload)`. */
export function useWindowFocus(look: () => unknown, when = true): void {
  const lookAgain = useEffectEvent(() => void look())
  useEffect(() => {
    if (!when) return
    const follow = () => lookAgain()
    window.addEventListener('focus', follow)
    return () => window.removeEventListener('focus', follow)
  }, [when])
}
