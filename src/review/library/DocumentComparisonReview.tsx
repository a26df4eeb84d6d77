import {
  CloudedPdfActions,
  RoutineFindingsReport,
  RoutineRunAttachments,
} from '../../panels/routines/index.ts'
import { Skeleton } from '../../kit/ui/index.ts'
import { ReviewLibraryFrame } from './ReviewLibraryFrame.tsx'
import { SavedChatReview } from './SavedChatReview.tsx'
import type { ReviewViewProps } from './views.ts'

/**
 * Results of a document comparison, displayed in place of the list of reviews. Each comparison is a
 * run of a routine.
 */
export function DocumentComparisonReview({ item, library }: ReviewViewProps) {
  const { details, isRefreshing, panelProps } = library
  if (!details)
    return (
      <ReviewLibraryFrame library={library}>
        {isRefreshing && <Skeleton shape="text" label="Opening review…" />}
      </ReviewLibraryFrame>
    )
  const { result } = details
  // A failed comparison has no result, so show its error in the view for answers that were saved
  // from the chat.
  if (!result) return <SavedChatReview item={item} library={library} />
  const runId = details.run_id ?? item.source_id
  const documents = details.files.map((file) => ({
    ...file,
    source: file.relationship || 'Run document',
  }))
  return (
    <RoutineFindingsReport
      isOpen={panelProps.isOpen}
      onClose={panelProps.onClose}
      backLabel="Back to Document Review"
      onBack={library.view.goBackToReviewList}
      detail={result}
      busy={library.actions.isBusy}
      error={library.error}
      {...(item.can_manage &&
        !item.pending && { onDeleteOrRestore: () => library.actions.remove(item) })}
      attachments={
        <RoutineRunAttachments
          runId={runId}
          suppliedFiles={documents}
          collapsible
          onPreview={(file) => void library.preview.open(file.id)}
        />
      }
      extraDetails={<CloudedPdfActions runId={runId} onPreview={library.preview.openNewDocument} />}
    />
  )
}
