import { useEffect, useEffectEvent, useRef } from 'react'
import { Button } from '../controls/Button.tsx'
import { Spinner } from '../controls/Spinner.tsx'
import { useIsPrinting } from '../../page/printing.ts'
import './list-end.css'

interface ListEndProps {
  /** What `usePagedList` gives, or anything else that grows. */
  list: {
    hasMore: boolean
    /** More is on its way. */
    loadingMore: boolean
    error: string | null
    showMore: () => void
    /** What is shown will be replaced. */
    outdated?: boolean
  }
}

/**
 * Stands below a list and shows more of it before the reader gets there. After a failure it waits to
 * be asked; `ListStates` says what happened.
 */
export function ListEnd({ list }: ListEndProps) {
  const { hasMore, loadingMore, error, outdated = false } = list
  const edge = useRef<HTMLSpanElement>(null)
  const showMore = useEffectEvent(list.showMore)
  const isReady = hasMore && !loadingMore && !error && !outdated
  const isPrinting = useIsPrinting()
  // A new watcher says at once whether the end is still near, also after a page that was short.
  useEffect(() => {
    if (!isReady || !edge.current) return undefined
    if (isPrinting) showMore()
    const watcher = new IntersectionObserver((entries) => {
      if (entries.at(-1)?.isIntersecting) showMore()
    })
    watcher.observe(edge.current)
    return () => watcher.disconnect()
  })
  if (!hasMore) return null
  const tryAgain = () => {
    // The button goes away, the place stays.
    edge.current?.parentElement?.focus()
    list.showMore()
  }
  return (
    <div className="qv-list-end" tabIndex={-1}>
      <span ref={edge} data-edge="" />
      {loadingMore && (
        <>
          <Spinner />
          <span role="status">Loading more…</span>
        </>
      )}
      {error && !loadingMore && (
        <>
          <span>More could not be loaded.</span>
          <Button tone="quiet" size="small" onClick={tryAgain}>
            Try again
          </Button>
        </>
      )}
      {isPrinting && <p>There are more entries that aren’t printed.</p>}
    </div>
  )
}
