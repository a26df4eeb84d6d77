import {
  Button,
  EmptyPicture,
  List,
  ListOrStatus,
  Pagination,
  SearchField,
  Select,
  Toolbar,
} from '../../kit/ui/index.ts'
import { EmailReviewRow } from './EmailReviewRow.tsx'
import { REVIEW_FILTERS } from './reviews.ts'
import type { ReviewActions } from './useReviewActions.ts'
import type { ReviewList } from './useReviewList.ts'

interface SavedReviewsProps {
  reviewList: ReviewList
  reviewActions: ReviewActions
  onOpen: (reviewUuid: string) => void
  onAsk: () => void
}

/** The list of email reviews, with its filters. */
export function SavedReviews({ reviewList, reviewActions, onOpen, onAsk }: SavedReviewsProps) {
  const { load, loadedPage, reviews } = reviewList
  const { action } = reviewActions
  const activeCount = loadedPage?.activeCount ?? 0
  // The progress bar at the top of the panel already has a button that stops its own review.
  const needsStopAllButton = activeCount > (reviewList.runningReview ? 1 : 0)
  return (
    <>
      <Toolbar>
        <Select
          aria-label="Show reviews"
          assistantFieldName="reviewStatus"
          value={reviewList.filter}
          onChange={reviewList.changeFilter}
          options={REVIEW_FILTERS}
        />
        <SearchField
          label="Search saved reviews"
          placeholder="Account, sender, subject or summary…"
          maxLength={200}
          value={reviewList.search}
          onChange={reviewList.changeSearch}
        />
        {needsStopAllButton && (
          <Button
            size="small"
            icon="close"
            disabled={action.busy}
            onClick={reviewActions.cancelAllReviews}
          >
            Stop all ({activeCount})
          </Button>
        )}
      </Toolbar>
      <ListOrStatus
        loadState={{ ...load, hasMore: loadedPage?.hasMore ?? false }}
        actionRunner={action}
        count={reviews.length}
        onClear={reviewList.search ? reviewList.clearFilters : null}
        empty={getEmptyListContent(reviewList.isArchived, onAsk)}
      >
        <List aria-busy={load.isPreviousData}>
          {reviews.map((review) => (
            <EmailReviewRow
              key={review.uuid}
              actionRunner={action}
              onAction={reviewActions.runReviewAction}
              review={review}
              loadedAt={loadedPage?.loadedAt ?? 0}
              onOpen={() => onOpen(review.uuid)}
            />
          ))}
        </List>
      </ListOrStatus>
      <Pagination
        label="Saved reviews"
        page={reviewList.pageNumber}
        // The service doesn't return the number of pages, only whether there is another one.
        pages={reviewList.hasNextPage ? reviewList.pageNumber + 1 : reviewList.pageNumber}
        summary={`Page ${reviewList.pageNumber}`}
        buttonTexts={['Newer reviews', 'Older reviews']}
        disabled={load.loading || load.isPreviousData}
        onChange={reviewList.changePage}
      />
    </>
  )
}

const getEmptyListContent = (isArchived: boolean, onAsk: () => void) =>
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
