import { useSyncExternalStore } from 'react'

/** The conversation uses its phone layout up to this width, on any device. */
const PHONE_WIDTH = '(max-width: 767px)'

export const isPhoneWidth = (): boolean => globalThis.matchMedia?.(PHONE_WIDTH).matches === true

export const usePhoneWidth = (): boolean => useSyncExternalStore(watch, isPhoneWidth)

function watch(changed: () => void): () => void {
  const query = window.matchMedia(PHONE_WIDTH)
  query.addEventListener('change', changed)
  return () => query.removeEventListener('change', changed)
}
