import type { Action } from '../../kit/data/index.ts'
import {
  Button,
  EmptyPicture,
  List,
  ListStatusMessages,
  Pagination,
  SearchField,
  Select,
  Toolbar,
} from '../../kit/ui/index.ts'
import { REVIEW_FILTERS } from './runs.ts'
import { EmailReviewRow, type ActionsProps } from './ReviewRows.tsx'
import type { ReviewList } from './useReviewList.ts'

interface SavedReviewsProps {
  list: ReviewList
  action: Action
  /** Whether the panel shows the progress of a running review above the list. */
  hasProgressBar: boolean
  onAction: ActionsProps['onAction']
  onCancelAll: () => void
  onOpen: (runUuid: string) => void
  onAsk: () => void
}

/** The list of email reviews, with its filters. */
export function SavedReviews(props: SavedReviewsProps) {
  const { list, action, hasProgressBar, onAction, onCancelAll, onOpen, onAsk } = props
  const { load, page, runs } = list
  const hasNextPage = page?.hasMore && page.nextCursor !== null
  return (
    <>
      <Toolbar>
        <Select
          aria-label="Show reviews"
          assistantFieldName="reviewStatus"
          value={list.filter}
          onChange={list.changeFilter}
          options={REVIEW_FILTERS}
        />
        <SearchField
          label="Search saved reviews"
          placeholder="Account, sender, subject or summary…"
          maxLength={200}
          value={list.search}
          onChange={list.changeSearch}
        />
        {/* If only one review is running, the progress bar at the top already has a button to cancel
            it. */}
        {page && page.activeCount > (hasProgressBar ? 1 : 0) && (
          <Button size="small" icon="close" disabled={action.busy} onClick={onCancelAll}>
            Stop all ({page.activeCount})
          </Button>
        )}
      </Toolbar>
      <ListStatusMessages
        loadState={{ ...load, hasMore: page?.hasMore ?? false }}
        actionRunner={action}
        count={runs.length}
        onClear={list.search ? list.clearFilters : null}
        empty={getEmptyReportListContent(list.isArchived, onAsk)}
      >
        <List aria-busy={load.isPreviousData}>
          {runs.map((run) => (
            <EmailReviewRow
              key={run.uuid}
              runner={action}
              onAction={onAction}
              run={run}
              loadedAt={page?.loadedAt ?? 0}
              onOpen={() => onOpen(run.uuid)}
            />
          ))}
        </List>
      </ListStatusMessages>
      <Pagination
        label="Saved reviews"
        page={list.pageNumber}
        pages={list.pageNumber + (hasNextPage ? 1 : 0)}
        summary={`Page ${list.pageNumber}`}
        buttonTexts={['Newer reviews', 'Older reviews']}
        disabled={load.loading || load.isPreviousData}
        onChange={list.changePage}
      />
    </>
  )
}

const getEmptyReportListContent = (isArchived: boolean, onAsk: () => void) =>
  isArchived
    ? {
        icon: <EmptyPicture />,
        title: 'No archived reports',
        text: 'Reports you archive stay here until you restore or delete them.',
      }
    : {
        icon: <EmptyPicture />,
        title: 'No reviews in this view',
        text: 'Choose an account above and select Check Mail. Saved reviews remain until you delete them.',
        action: (
          <Button icon="chat" onClick={onAsk}>
            Ask Quorvin
          </Button>
        ),
      }
