import { useRef } from 'react'
import { useForm, useLoad } from '../../kit/data/index.ts'
import {
  Button,
  CheckboxField,
  Markdown,
  Notice,
  ActionError,
  Section,
  SelectField,
  Skeleton,
  TextField,
} from '../../kit/ui/index.ts'
import { shortenText } from '../../lib/text.ts'
import { formatDateTime } from '../../lib/time.ts'
import { ReviewLibraryFrame } from './ReviewLibraryFrame.tsx'
import {
  loadChatReviewCandidates,
  type ChatReviewCandidates,
  type ReviewLibraryItem,
} from './reviews.ts'
import type { ReviewLibrary } from './useReviewLibrary.ts'

interface SaveChatReviewProps {
  library: ReviewLibrary
  threadId: number
}

/** Saves an answer from the conversation as a review, with the documents that it is about. */
export function SaveChatReviewView({ library, threadId }: SaveChatReviewProps) {
  const candidates = useLoad(['chat-review-candidates', threadId], (signal) =>
    loadChatReviewCandidates(threadId, signal),
  )
  return (
    <ReviewLibraryFrame library={library}>
      <header className="qv-review-intro">
        <h3 className="qv-record-name">Save a Simple Review</h3>
        <p>
          Choose the answer from this conversation and the documents it reviewed. Saving keeps the
          original answer; it does not turn it into a full Document Review.
        </p>
      </header>
      {candidates.error && (
        <Notice
          tone="error"
          onRetry={() => void candidates.reload()}
          retrying={candidates.refreshing}
        >
          {candidates.error}
        </Notice>
      )}
      {candidates.loading && <Skeleton shape="text" label="Loading saved answers…" />}
      {candidates.data && <SaveChatReviewForm library={library} candidates={candidates.data} />}
    </ReviewLibraryFrame>
  )
}

interface ReviewFormProps {
  library: ReviewLibrary
  candidates: ChatReviewCandidates
}

const EMPTY_FORM = {
  title: '',
  answerId: '',
  fileIds: [] as readonly number[],
}

function SaveChatReviewForm({ library, candidates }: ReviewFormProps) {
  const { messages, files, coverage } = candidates
  const savedReview = useRef<ReviewLibraryItem>(null)
  const form = useForm(
    EMPTY_FORM,
    async ({ title, answerId, fileIds }) => {
      savedReview.current = await library.actions.save({
        message_id: Number(answerId),
        title: title.trim(),
        file_ids: fileIds,
      })
      return EMPTY_FORM
    },
    {
      createsRecord: true,
      onSaved: () => savedReview.current && library.view.openReview(savedReview.current),
    },
  )
  const { title, answerId, fileIds } = form.values
  const answer = messages.find(({ id }) => String(id) === answerId)
  return (
    <form className="qv-review-form" onSubmit={form.submit}>
      <TextField
        label="Review name"
        maxLength={190}
        {...form.field('title')}
        assistantFieldName="review_name"
      />
      <SelectField
        label="Answer to save"
        {...form.field('answerId')}
        assistantFieldName="answer"
        options={[
          { value: '', label: 'Choose a saved answer' },
          ...messages.map(({ id, created_at, message }) => ({
            value: String(id),
            label: `${formatDateTime(created_at)} · ${shortenText(message, 110)}`,
          })),
        ]}
      />
      {answer && (
        <Section title="Review selected answer">
          <Markdown text={answer.message} />
        </Section>
      )}
      <Section title={`Related documents (${fileIds.length} selected)`} hidesTitleFromAssistant>
        {files.map(({ id, original_name }) => (
          <CheckboxField
            key={id}
            label={original_name}
            value={fileIds.includes(id)}
            readOnly={form.saving}
            onChange={(isChosen) =>
              form.change({
                fileIds: isChosen ? [...fileIds, id] : fileIds.filter((other) => other !== id),
              })
            }
          />
        ))}
        {files.length === 0 && (
          <p>
            No accessible files are attached to this conversation. The selected answer can still be
            saved.
          </p>
        )}
      </Section>
      {coverage && <small>{coverage}</small>}
      {messages.length === 0 && <p>No saved answers yet. Finish a chat review first.</p>}
      <ActionError>{form.error}</ActionError>
      <Button
        type="submit"
        tone="primary"
        icon="save"
        busy={form.saving}
        disabled={!title.trim() || !answer}
      >
        {form.saving ? 'Saving…' : 'Save chat review'}
      </Button>
    </form>
  )
}
