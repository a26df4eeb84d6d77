import { useEffect, useEffectEvent, useSyncExternalStore } from 'react'
import { useToast } from '../../data/useToast.ts'

/**
 * Time without a key press, in milliseconds, after which the user is assumed to have finished
 * typing a search.
 */
const TYPED_MS = 500

/**
 * Tells screen reader users the number of results while they are in the search field:
 * `useAnnounceResultCount(found.length, search)`. A new search is announced even if the number is
 * the same.
 */
export function useAnnounceResultCount(
  count: number | undefined,
  search?: unknown,
  hasMore = false,
): void {
  const announce = useToast('screen-reader')
  const announceCount = useEffectEvent(() => {
    if (count === undefined || !isFilledSearchFieldFocused()) return
    announce(count === 0 ? 'Nothing found.' : `${hasMore ? 'More than ' : ''}${count} found.`)
  })
  useEffect(() => {
    const timer = setTimeout(() => announceCount(), TYPED_MS)
    return () => clearTimeout(timer)
  }, [count, search])
}

/**
 * Returns whether the user is in a search field that contains text. Other live regions with the
 * number of results should be silent then, because each letter would cause several announcements.
 */
export const useIsFilledSearchFieldFocused = (): boolean =>
  useSyncExternalStore(subscribeToFocusAndInput, isFilledSearchFieldFocused)

const isFilledSearchFieldFocused = () =>
  document.activeElement?.matches('[type="search"]:not(:placeholder-shown)') ?? false

function subscribeToFocusAndInput(onChange: () => void) {
  const events = ['focusin', 'focusout', 'input']
  for (const name of events) document.addEventListener(name, onChange)
  return () => {
    for (const name of events) document.removeEventListener(name, onChange)
  }
}
