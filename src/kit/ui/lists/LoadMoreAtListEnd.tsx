import { useEffect, useEffectEvent, useRef } from 'react'
import { Button } from '../controls/Button.tsx'
import { Spinner } from '../controls/Spinner.tsx'
import { useIsPrinting } from '../../page/printing.ts'
import './list-end.css'

interface LoadMoreAtListEndProps {
  /** The result of `usePagedList`, or any other list that grows. */
  list: {
    hasMore: boolean
    /** Whether more entries are loading. */
    loadingMore: boolean
    error: string | null
    showMore: () => void
    /**
     * Whether the displayed entries are about to be replaced. No more entries are loaded until
     * then.
     */
    isPreviousData?: boolean
  }
}

/**
 * Put this below a list. It loads more entries shortly before the user has scrolled to the end.
 * After an error, it waits for a click. `ListOrStatus` shows the error.
 */
export function LoadMoreAtListEnd({ list }: LoadMoreAtListEndProps) {
  const { hasMore, loadingMore, error, isPreviousData = false } = list
  const endMarker = useRef<HTMLSpanElement>(null)
  const showMore = useEffectEvent(list.showMore)
  const isReady = hasMore && !loadingMore && !error && !isPreviousData
  const isPrinting = useIsPrinting()
  // Create a new observer after each render. It reports immediately whether the end of the list is
  // still in view, for example after a short page.
  useEffect(() => {
    if (!isReady || !endMarker.current) return undefined
    // A printout can't be scrolled, so don't wait for that.
    if (isPrinting) {
      showMore()
      return undefined
    }
    const watcher = new IntersectionObserver((entries) => {
      if (entries.at(-1)?.isIntersecting) showMore()
    })
    watcher.observe(endMarker.current)
    return () => watcher.disconnect()
  })
  if (!hasMore) return null
  const handleRetry = () => {
    // The button is about to disappear, so focus the element around it.
    endMarker.current?.parentElement?.focus()
    list.showMore()
  }
  return (
    <div className="qv-list-end" tabIndex={-1}>
      <span ref={endMarker} data-edge="" />
      {loadingMore && (
        <>
          <Spinner />
          <span role="status">Loading more…</span>
        </>
      )}
      {error && !loadingMore && (
        <>
          <span>More could not be loaded.</span>
          <Button tone="quiet" size="small" onClick={handleRetry}>
            Try again
          </Button>
        </>
      )}
      {isPrinting && <p>This printout doesn’t include every item.</p>}
    </div>
  )
}
