import { isValidElement, type ReactElement, type ReactNode } from 'react'
import type { Page } from '../../data/pages.ts'
import type { Loaded } from '../../data/useLoad.ts'
import type { PagedList } from '../../data/usePagedList.ts'
import { Button } from '../controls/Button.tsx'
import { EmptyState, type EmptyStateProps } from './EmptyState.tsx'
import { ErrorNotices, type ErrorNoticesProps } from './ErrorNotices.tsx'
import { Skeleton, type SkeletonShape } from './Skeleton.tsx'
import { useAnnounceResultCount } from './useAnnounceResultCount.ts'

interface ListOrStatusProps extends ErrorNoticesProps {
  loadState?:
    | (Pick<Loaded<unknown>, 'data' | 'error' | 'reload' | 'refreshing'> &
        Partial<Pick<PagedList<Page>, 'isPreviousData' | 'hasMore'>>)
    | undefined
  /**
   * Number of entries to display. If there is no `loadState`, pass undefined until the entries have
   * loaded.
   */
  count: number | undefined
  /**
   * Total number of matches, which screen readers announce. Only needed if `count` is a different
   * number, such as the entries on the current page.
   */
  totalCount?: number | undefined
  /** Texts for an empty list, or a `ToolWelcome`. */
  empty: EmptyStateProps | ReactElement
  /**
   * Clears the search and filters. Set it only while one of them is active: an empty list then says
   * that nothing matches, instead of showing `empty`.
   */
  onClear?: (() => void) | false | null | undefined
  /**
   * Text that is displayed if nothing matches the search and filters. Set it if clearing them
   * doesn't show all entries.
   */
  clearHint?: string | undefined
  /**
   * Hides the entries that are already displayed if reloading the list fails. By default, they stay
   * visible.
   */
  hidesListOnError?: boolean
  shape?: SkeletonShape
  /** The list itself. */
  children: ReactNode
}

/**
 * Displays a list, or a placeholder while it is loading, is empty or has no matches for the search.
 * Errors are displayed above the list.
 */
export function ListOrStatus({
  loadState,
  actionRunner,
  count,
  totalCount,
  empty,
  onClear,
  clearHint = 'Try different words, or clear the search and filters.',
  hidesListOnError = false,
  shape,
  children,
}: ListOrStatusProps) {
  // While another search or month is loading, the count is unknown if the previous list was empty:
  // the new one may still have entries.
  const isCountPending =
    loadState && (loadState.data === undefined || (loadState.isPreviousData && count === 0))
  const knownCount = isCountPending ? undefined : count

  // Screen readers announce the number of results, but not that of the previous search.
  const isNewCountKnown = knownCount !== undefined && !loadState?.isPreviousData
  const announcedCount = isNewCountKnown ? (totalCount ?? knownCount) : undefined
  // Without a total, only the entries that have loaded so far are counted.
  const hasMore = totalCount === undefined && loadState?.hasMore
  useAnnounceResultCount(announcedCount, Boolean(onClear), hasMore)

  const renderList = () => {
    const hasFailed = Boolean(loadState?.error)
    if (knownCount) return hasFailed && hidesListOnError ? null : children
    if (hasFailed) return null
    if (knownCount === undefined) return <Skeleton shape={shape} />
    if (onClear) return <NoSearchResults onClear={onClear} text={clearHint} />
    return isValidElement(empty) ? empty : <EmptyState {...empty} />
  }
  return (
    <>
      <ErrorNotices loadState={loadState} actionRunner={actionRunner} />
      {renderList()}
    </>
  )
}

const NoSearchResults = ({ onClear, text }: { onClear: () => void; text: string }) => (
  <EmptyState
    icon="search"
    title="Nothing matches"
    text={text}
    action={
      <Button size="small" onClick={onClear}>
        Clear search and filters
      </Button>
    }
  />
)
