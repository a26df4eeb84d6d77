import { useSyncExternalStore } from 'react'
import { isPhoneLayout } from '../../lib/phoneLayout.ts'

export const useIsPhone = (): boolean =>
  useSyncExternalStore(
    watchScreen,
    () => isPhoneLayout(window),
    () => false,
  )

/** Below this width side panels cover the conversation. */
export const useIsNarrowViewport = (): boolean =>
  useSyncExternalStore(
    watchScreen,
    () => window.innerWidth < 1024,
    () => false,
  )

function watchScreen(onChange: () => void) {
  const pointer = window.matchMedia('(any-pointer: coarse)')
  pointer.addEventListener('change', onChange)
  window.addEventListener('resize', onChange)
  return () => {
    pointer.removeEventListener('change', onChange)
    window.removeEventListener('resize', onChange)
  }
}
