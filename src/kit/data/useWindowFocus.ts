import { use, useEffect, useEffectEvent } from 'react'
import { OpenContext } from '../context/PanelWorkspace.tsx'

/** Looks again whenever the user comes back to the page, if the panel around is open: `useWindowFocus(kits.reload)`. */
export function useWindowFocus(look: () => unknown, when = true): void {
  const isOn = use(OpenContext) && when
  const lookAgain = useEffectEvent(() => void look())
  useEffect(() => {
    if (!isOn) return
    const follow = () => lookAgain()
    window.addEventListener('focus', follow)
    return () => window.removeEventListener('focus', follow)
  }, [isOn])
}
