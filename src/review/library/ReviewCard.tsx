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
  deletionNote,
  describeReview,
  documentIcon,
  libraryDocumentTypeLabel,
  reviewName,
} from './reviewLabels.ts'
import type { ReviewLibraryItem } from './reviews.ts'
import { reviewKey, type ReviewLibrary } from './useReviewLibrary.ts'
import { REVIEW_VIEWS } from './views.ts'

interface ReviewCardProps {
  item: ReviewLibraryItem
  library: ReviewLibrary
  isGrid: boolean
}

/** A saved review with its documents. */
export function ReviewCard({ item, library, isGrid }: ReviewCardProps) {
  const phone = useIsPhone()
  const files = item.files
  const key = reviewKey(item)
  const name = reviewName(item)
  const typed = useUnsavedInputTracker()
  const areFilesShown = library.shownFiles.has(key)
  const type = libraryDocumentTypeLabel(item)
  const open = item.kind in REVIEW_VIEWS ? () => library.open(item) : undefined
  const Entry = isGrid ? Card : Row
  return (
    <Entry
      className="qv-review"
      data-review={key}
      lead={
        <span className="qv-review-type" title={type}>
          <UiIcon name={documentIcon(item.document_mime)} />
          {type}
        </span>
      }
      title={name}
      note={describeReview(item)}
      onOpen={open}
      actions={
        <>
          {open && !phone && (
            <IconButton icon="view" label={`View review: ${item.title}`} onClick={open} />
          )}
          <Menu
            label={`Options for ${item.title}`}
            items={optionsFor(item, library, open)}
            trigger={(button) => (
              <IconButton
                {...button}
                icon={<Ellipsis />}
                label={`Review options: ${item.title}`}
                busy={library.isLeaving(item)}
                leaves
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
              typed.confirmLeave(() => library.shownFiles.toggle(key), 'Discard unsaved changes?')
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
            <UnsavedInputContext value={typed}>
              <ReviewDocumentList
                documents={files}
                library={library}
                onPreview={(fileId) => void library.preview(fileId, item)}
                onChanged={library.reloadList}
              />
            </UnsavedInputContext>
          </AnimatedCollapse>
        </div>
      )}
    </Entry>
  )
}

function optionsFor(
  item: ReviewLibraryItem,
  library: ReviewLibrary,
  open: (() => void) | undefined,
): MenuEntry[] {
  const report = path`/api/routines/runs/${item.source_id}/report.pdf`
  const isComparison = item.kind === 'comparison'
  return [
    open && { label: 'View review', icon: 'view', onSelect: open },
    isComparison && {
      label: 'Download report',
      icon: 'download',
      onSelect: () => void downloadFromService(report),
    },
    isComparison && {
      label: 'Download audit bundle',
      icon: 'download',
      onSelect: () => void downloadFromService(`${report}?audit=1`),
    },
    {
      label: 'Delete review record',
      note: deletionNote(item),
      icon: 'delete',
      tone: 'danger',
      disabled: library.isBusy || !item.can_manage || item.pending,
      onSelect: () => library.remove(item),
    },
  ]
}
