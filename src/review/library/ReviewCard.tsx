/*
 * Draws one saved review as a card or a row, with a menu and a collapsible list of its files. What
 * can be done with it depends on `item`: its kind decides whether it can be opened and which
 * downloads are offered, its flags whether it can be deleted. The card keeps little itself,
 * because opening, previewing, expanding and deleting all go through `library`.
 */
import { ChevronDown, Ellipsis } from 'lucide-react'
import { UnsavedInputContext, useUnsavedInputTracker } from '../../kit/context/index.ts'
import { UiIcon } from '../../kit/icons/index.ts'
import { AnimatedCollapse } from '../../kit/motion/index.ts'
import {
  Button,
  Card,
  downloadFromService,
  IconButton,
  Menu,
  Row,
  type MenuEntry,
  useIsPhone,
} from '../../kit/ui/index.ts'
import { path } from '../../lib/urls.ts'
import { ReviewDocumentList } from './ReviewDocumentList.tsx'
import {
  getReviewDeletionHint,
  describeReview,
  getDocumentIcon,
  libraryDocumentTypeLabel,
  getReviewName,
} from './reviewLabels.ts'
import { getReviewKey, type ReviewLibraryItem } from './reviews.ts'
import type { ReviewLibrary } from './useReviewLibrary.ts'
import { REVIEW_VIEWS } from './views.ts'

interface ReviewCardProps {
  item: ReviewLibraryItem
  library: ReviewLibrary
  isGrid: boolean
}

/** A saved review with its documents. */
export function ReviewCard({ item, library, isGrid }: ReviewCardProps) {
  const isPhone = useIsPhone()
  const { files } = item
  // Also part of the DOM ids that tie the files button to its region, so two cards on the page
  // must not share a key.
  const key = getReviewKey(item)
  const name = getReviewName(item)
  // The same tracker must reach the file list through the context and guard the files button.
  // Otherwise collapsing the list could drop input there without asking.
  const unsavedTracker = useUnsavedInputTracker()
  // Held by the library under the review's key, not in the card, so it doesn't depend on this card
  // staying mounted.
  const areFilesShown = library.list.expandedReviews.has(key)
  const type = libraryDocumentTypeLabel(item)
  // Undefined for a kind without a view. The row then gets no open handler, and both the view
  // button and the menu entry are left out.
  const openReview = item.kind in REVIEW_VIEWS ? () => library.view.openReview(item) : undefined
  const Entry = isGrid ? Card : Row
  return (
    <Entry
      className="qv-review"
      data-review={key}
      startContent={
        <span className="qv-review-type" title={type}>
          <UiIcon name={getDocumentIcon(item.document_mime)} />
          {type}
        </span>
      }
      title={name}
      note={describeReview(item)}
      onOpen={openReview}
      actions={
        <>
          {openReview && !isPhone && (
            <IconButton icon="view" label={`View review: ${item.title}`} onClick={openReview} />
          )}
          <Menu
            label={`Options for ${item.title}`}
            items={getReviewMenuItems(item, library, openReview)}
            trigger={(button) => (
              <IconButton
                {...button}
                icon={<Ellipsis />}
                label={`Review options: ${item.title}`}
                busy={library.actions.isBeingDeleted(item)}
                hidesRow
              />
            )}
          />
        </>
      }
    >
      {files.length > 0 && (
        <div className="qv-review-files">
          <Button
            tone="quiet"
            size="small"
            icon="folder"
            id={`review-files-toggle-${key}`}
            aria-label={`${areFilesShown ? 'Hide' : 'Show'} files for ${name}`}
            aria-expanded={areFilesShown}
            aria-controls={`review-files-${key}`}
            onClick={() =>
              unsavedTracker.confirmLeave(
                () => library.list.expandedReviews.toggle(key),
                'Discard unsaved changes?',
              )
            }
          >
            Files ({files.length})
            <ChevronDown aria-hidden="true" />
          </Button>
          <AnimatedCollapse
            open={areFilesShown}
            id={`review-files-${key}`}
            role="region"
            aria-labelledby={`review-files-toggle-${key}`}
          >
            <UnsavedInputContext value={unsavedTracker}>
              <ReviewDocumentList
                documents={files}
                library={library}
                onPreview={(fileId) => void library.preview.open(fileId, item)}
                onChanged={() => void library.list.reload()}
              />
            </UnsavedInputContext>
          </AnimatedCollapse>
        </div>
      )}
    </Entry>
  )
}

/**
 * Conditions that don't hold leave `false` or `undefined` in the array instead of an entry.
 * Deletion is listed for every review, but disabled while the library is busy, while the review is
 * pending, or if the user can't manage it.
 */
function getReviewMenuItems(
  item: ReviewLibraryItem,
  library: ReviewLibrary,
  openReview: (() => void) | undefined,
): MenuEntry[] {
  // Only used for comparisons, where `source_id` identifies the routine's run.
  const reportUrl = path`/api/routines/runs/${item.source_id}/report.pdf`
  const isComparison = item.kind === 'comparison'
  return [
    openReview && { label: 'View review', icon: 'view', onSelect: openReview },
    isComparison && {
      label: 'Download report',
      icon: 'download',
      onSelect: () => void downloadFromService(reportUrl),
    },
    isComparison && {
      label: 'Download audit bundle',
      icon: 'download',
      // The query can simply be appended, because `reportUrl` has none of its own.
      onSelect: () => void downloadFromService(`${reportUrl}?audit=1`),
    },
    {
      label: 'Delete review record',
      note: getReviewDeletionHint(item),
      icon: 'delete',
      tone: 'danger',
      disabled: library.actions.isBusy || !item.can_manage || item.pending,
      onSelect: () => library.actions.remove(item),
    },
  ]
}
