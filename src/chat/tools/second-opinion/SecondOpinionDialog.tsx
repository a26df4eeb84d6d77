/*
 * Guides the user from choosing reviewers to reading their reviews of one answer.
 * askForSecondOpinion starts a request for the message, and useSecondOpinion delivers its progress
 * and result, which this component turns into either the form or the reviews. Setting an opinion
 * aside only hides it here, so the form returns without deleting anything. From the reviews, a
 * summary can be copied or placed in the chat input.
 */
import { useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useCopyToClipboard } from '../../../kit/data/index.ts'
import type { Dialog } from '../../../kit/panels/index.ts'
import { Button, Markdown, PanelFrame, Spinner, useIsPhone } from '../../../kit/ui/index.ts'
import { useChatStore } from '../../useChatState.tsx'
import { Excerpt } from './Excerpt.tsx'
import { ReviewerSelection, type Choice } from './ReviewerSelection.tsx'
import { SecondOpinionReviews } from './SecondOpinionReviews.tsx'
import { askForSecondOpinion, useSecondOpinion } from './opinions.ts'
import { buildSecondOpinionSummary, refersToEarlierMessages, type Opinion } from './reviews.ts'

interface SecondOpinionProps {
  dialog: Dialog<'second_opinion'>
  onClose: () => void
}

/** The second opinion on one answer: the selection of reviewers, and their reviews. */
export function SecondOpinionDialog({ dialog, onClose }: SecondOpinionProps) {
  const { messageId, question, answer, originalModel, threadId } = dialog
  const chat = useChatStore()
  const isPhone = useIsPhone()
  // SecondOpinionPanel gives this component a new key for each new `dialog` object. It's then
  // mounted again, so this guess is made afresh and earlier selections are gone.
  const [choice, setChoice] = useState<Choice>({
    reviewers: [],
    includeContext: refersToEarlierMessages(question),
  })
  // Looked up by message ID and not held in local state, which is why existing reviews survive
  // such a remount.
  const { opinion, isBusy, error } = useSecondOpinion(messageId)
  // Holds the two excerpts and the reviews in one list. Reviews are entered by model ID, the
  // excerpts by the fixed names used below.
  const [expandedNames, setExpandedNames] = useState<readonly string[]>([])
  // The updater function works on the latest list, so quick successive clicks don't overwrite each
  // other. Toggling "the answer" on an empty list adds it, and toggling it again removes it.
  const toggleExpanded = (name: string) =>
    setExpandedNames((names) =>
      names.includes(name) ? names.filter((other) => other !== name) : [...names, name],
    )
  /** The opinion that the user wants to replace by asking other reviewers. */
  const [dismissedOpinion, setDismissedOpinion] = useState<Opinion | null>(null)
  // This list controls the whole layout: if it's empty, the form is shown, otherwise the reviews
  // and the footer. If a new request ends without a new opinion object, the dismissed one stays
  // hidden and the form can show the error.
  const reviews = isBusy || opinion === dismissedOpinion ? [] : opinion.reviews
  // Describes the visible state of the panel to the adapter. Names in expandedNames that belong to
  // no current review are filtered out, so a dismissed opinion leaves no trace in
  // expanded_reviews.
  usePanelAdapter({
    view: 'second_opinion',
    selected: {
      selected_reviewers: choice.reviewers.join(', '),
      expanded_reviews: reviews
        .filter(({ model }) => expandedNames.includes(model))
        .map(({ model }) => model)
        .join(', '),
    },
    filters: {
      include_context: choice.includeContext,
      question_expanded: expandedNames.includes('the question'),
      answer_expanded: expandedNames.includes('the answer'),
    },
    loading: isBusy,
  })

  // Sends the choice as it is at the time of the click. The snake_case names are the fields of the
  // request.
  const askReviewers = () =>
    void askForSecondOpinion(messageId, {
      question,
      answer,
      original_model: originalModel,
      reviewer_models: choice.reviewers,
      include_context: choice.includeContext,
      thread_id: threadId,
    })

  // The form stays mounted during a request, since `reviews` is empty then. It appears locked
  // above the waiting message, and the selection is still there if the request fails.
  return (
    <PanelFrame
      isOpen
      icon="search"
      title="Second Opinion"
      onClose={onClose}
      {...(isPhone && { backLabel: 'Chat', onBack: onClose })}
      footer={
        reviews.length > 0 && (
          <SecondOpinionActions
            summary={buildSecondOpinionSummary(opinion)}
            onInject={(text) => {
              // Fills the input before closing. Nothing is sent at this point, so the user decides
              // whether the summary becomes a message.
              chat.prefillUserInput({ text })
              onClose()
            }}
            onAskAgain={() => setDismissedOpinion(opinion)}
          />
        )
      }
    >
      {question && (
        <Excerpt
          title="YOUR QUESTION"
          collapsedLineCount={3}
          isOpen={expandedNames.includes('the question')}
          onToggle={() => toggleExpanded('the question')}
        >
          <p>{question}</p>
        </Excerpt>
      )}
      <Excerpt
        title="ORIGINAL ANSWER"
        collapsedLineCount={4}
        isOpen={expandedNames.includes('the answer')}
        onToggle={() => toggleExpanded('the answer')}
      >
        <Markdown text={answer} />
      </Excerpt>
      {reviews.length === 0 && (
        <ReviewerSelection
          choice={choice}
          onChange={setChoice}
          suggestsContext={refersToEarlierMessages(question)}
          isLoading={isBusy}
          error={error}
          onAsk={askReviewers}
        />
      )}
      {isBusy && (
        <output className="qv-second-opinion-wait">
          <Spinner />
          <span>Consulting other AI models...</span>
          <small>This may take 15-30 seconds</small>
        </output>
      )}
      {reviews.length > 0 && (
        <SecondOpinionReviews
          opinion={opinion}
          expandedModels={expandedNames}
          onToggle={toggleExpanded}
        />
      )}
    </PanelFrame>
  )
}

interface SecondOpinionActionsProps {
  /** The reviews as a message to the assistant. Empty if there are none. */
  summary: string
  onInject: (summary: string) => void
  /**
   * Leads back to the form by dismissing the current opinion. No request starts until the user
   * confirms the reviewers there.
   */
  onAskAgain: () => void
}

/**
 * The footer also appears for reviews that yield no summary. In that case, only the first button
 * works, and it offers another try instead of other reviewers.
 */
function SecondOpinionActions({ summary, onInject, onAskAgain }: SecondOpinionActionsProps) {
  // `result` temporarily takes the place of the button's text, and aria-live makes it audible to
  // users who can't see the change.
  const { result, copy } = useCopyToClipboard()
  return (
    <div className="qv-second-opinion-actions">
      <Button icon="refresh" onClick={onAskAgain}>
        {summary ? 'Ask others' : 'Try again'}
      </Button>
      <Button icon="clipboard" disabled={!summary} onClick={() => void copy(summary)}>
        <span aria-live="polite">{result ?? 'Copy'}</span>
      </Button>
      <Button tone="primary" icon="chat" disabled={!summary} onClick={() => onInject(summary)}>
        Inject into Chat
      </Button>
    </div>
  )
}
