import { startTransition, use, useEffect, useState } from 'react'
import { isCtrlOrCmdShortcut } from '../../lib/keys.ts'
import { OpenContext } from '../context/panelContexts.ts'
import { useIsPrinting } from '../page/printing.ts'

/**
 * The maximum number of rows that a list renders when the user presses Ctrl+F, because each row
 * takes about a millisecond.
 */
const MAX_SEARCHABLE = 500

/**
 * Renders only the first part of a long list, and more as the user scrolls down: render its
 * `items`, with a `LoadMoreAtListEnd` below them. If `resetKey` changes, for example to another
 * tab, the list starts again at the top. All items are rendered for printing, and the first
 * `MAX_SEARCHABLE` when the user presses Ctrl+F, so that the browser's search finds them.
 */
export function useIncrementallyRenderedList<Item>(
  allItems: readonly Item[],
  resetKey: unknown,
  batchSize = 50,
) {
  const [grown, setGrown] = useState({ resetKey, count: batchSize })
  const count = grown.resetKey === resetKey ? grown.count : batchSize
  const end = useIsPrinting() ? allItems.length : count
  const hasMore = end < allItems.length
  // Ctrl+F renders more rows, so that the browser's search finds them. Skip this in hidden panels.
  const canExpandForSearch = use(OpenContext) && hasMore && count < MAX_SEARCHABLE
  useEffect(() => {
    if (!canExpandForSearch) return undefined
    const handleKeyDown = (event: KeyboardEvent) => {
      if (isCtrlOrCmdShortcut('f', event) && !event.defaultPrevented)
        startTransition(() => setGrown({ resetKey, count: MAX_SEARCHABLE }))
    }
    window.addEventListener('keydown', handleKeyDown)
    return () => window.removeEventListener('keydown', handleKeyDown)
  }, [canExpandForSearch, resetKey])
  return {
    items: allItems.slice(0, end),
    hasMore,
    loadingMore: false,
    error: null,
    showMore: () => setGrown({ resetKey, count: count + batchSize }),
  }
}
