import { useSyncExternalStore } from 'react'

/** The conversation uses its phone layout up to this width, on any device. */
const PHONE_MEDIA_QUERY = '(max-width: 767px)'

export const isPhoneWidth = (): boolean =>
  globalThis.matchMedia?.(PHONE_MEDIA_QUERY).matches === true

export const useIsPhoneWidth = (): boolean =>
  useSyncExternalStore(subscribeToPhoneWidth, isPhoneWidth)

function subscribeToPhoneWidth(onChange: () => void): () => void {
  const query = window.matchMedia(PHONE_MEDIA_QUERY)
  query.addEventListener('change', onChange)
  return () => query.removeEventListener('change', onChange)
}
