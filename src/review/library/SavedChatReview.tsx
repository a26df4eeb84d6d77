import { Button, Markdown, Notice, Section, Skeleton } from '../../kit/ui/index.ts'
import { ReviewLibraryFrame } from './ReviewLibraryFrame.tsx'
import { ReviewDocumentList } from './ReviewDocumentList.tsx'
import { getReviewDeletionHint, REVIEW_TYPE_LABELS } from './reviewLabels.ts'
import type { ReviewLibrary } from './useReviewLibrary.ts'
import type { ReviewViewProps } from './views.ts'

/** An answer that was saved from the chat, or a comparison without a result. */
export function SavedChatReview({ item, library }: ReviewViewProps) {
  const { details, isRefreshing, panelProps } = library
  const threadId = details?.thread_id
  return (
    <ReviewLibraryFrame library={library}>
      {!details && isRefreshing && <Skeleton shape="text" label="Opening review…" />}
      {details && (
        <>
          <article className="qv-review-result">
            <header>
              <h3 className="qv-record-name">{details.title || item.title}</h3>
              <small>{REVIEW_TYPE_LABELS[item.kind]}</small>
            </header>
            {details.error && <Notice tone="error">{details.error}</Notice>}
            {details.body && <Markdown text={details.body} />}
            {!details.body && !details.error && <p>No saved answer is available.</p>}
            <footer>
              {threadId && (
                <Button icon="chat" onClick={() => panelProps.onThread(threadId)}>
                  Open conversation
                </Button>
              )}
              <Button
                tone="quiet"
                icon="delete"
                title={getReviewDeletionHint(item)}
                disabled={library.actions.isBusy || !item.can_manage || item.pending}
                onClick={() => library.actions.remove(item)}
              >
                Remove saved review
              </Button>
            </footer>
          </article>
          <SavedReviewDocuments library={library} />
        </>
      )}
    </ReviewLibraryFrame>
  )
}

function SavedReviewDocuments({ library }: { library: ReviewLibrary }) {
  const documents = library.details?.files ?? []
  return (
    <Section title={`Documents & files (${documents.length})`} initiallyOpen>
      {documents.length > 0 ? (
        <ReviewDocumentList
          documents={documents}
          library={library}
          onPreview={(fileId) => void library.preview.open(fileId)}
          onChanged={library.reload}
        />
      ) : (
        <p>No linked documents are available for this saved review.</p>
      )}
    </Section>
  )
}
