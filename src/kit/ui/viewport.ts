import { useSyncExternalStore } from 'react'

const COARSE = '(any-pointer: coarse)'

/**
 * A phone is small whichever way it is held, so the screen decides, not the window. A laptop with a
 * touch screen keeps the wide layout in a narrow window.
 */
export function isPhoneLayout(
  view: Pick<Window, 'matchMedia' | 'screen' | 'innerWidth'> = window,
): boolean {
  const shortSide = Math.min(view.screen.width, view.screen.height)
  if (view.matchMedia(COARSE).matches && shortSide > 0) return shortSide < 600
  return view.innerWidth < 768
}

export function useIsPhone(): boolean {
  return useSyncExternalStore(watchPhoneLayout, isPhoneLayout, () => false)
}

/** Below this width side panels cover the conversation. */
export function useIsNarrowViewport(): boolean {
  return useSyncExternalStore(
    watchSize,
    () => window.innerWidth < 1024,
    () => false,
  )
}

function watchSize(onChange: () => void) {
  window.addEventListener('resize', onChange)
  return () => window.removeEventListener('resize', onChange)
}

function watchPhoneLayout(onChange: () => void) {
  const pointer = window.matchMedia(COARSE)
  pointer.addEventListener('change', onChange)
  const stop = watchSize(onChange)
  return () => {
    pointer.removeEventListener('change', onChange)
    stop()
  }
}
