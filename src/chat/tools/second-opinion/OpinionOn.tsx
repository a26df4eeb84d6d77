/*
 * Shows an answer with its question, lets the user choose reviewers, and then shows the reviews.
 * One derived list, `reviews`, decides which of the two stages is visible: it's empty during a
 * request and after the user has set the current opinion aside. Requests and results are tied to
 * the message ID through askForOpinion and useOpinion, while the choice and the open sections are
 * local state.
 */
import { useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useCopy } from '../../../kit/data/index.ts'
import type { Dialog } from '../../../kit/panels/index.ts'
import { Button, Markdown, PanelFrame, Spinner, useIsPhone } from '../../../kit/ui/index.ts'
import { useChatStore } from '../../useChat.tsx'
import { Excerpt } from './Excerpt.tsx'
import { ReviewChoice, type Choice } from './ReviewChoice.tsx'
import { Reviews } from './Reviews.tsx'
import { askForOpinion, useOpinion } from './opinions.ts'
import { buildSecondOpinionSummary, refersBack, type Opinion } from './reviews.ts'

interface OpinionOnProps {
  subject: Dialog<'second_opinion'>
  onClose: () => void
}

/** The second opinion on one answer: the selection of reviewers, and their reviews. */
export function OpinionOn({ subject, onClose }: OpinionOnProps) {
  const { messageId, question, answer, originalModel, threadId } = subject
  const chat = useChatStore()
  const isPhone = useIsPhone()
  // The initial value is only used on the first render. If the question changes later,
  // includeContext keeps its value.
  const [choice, setChoice] = useState<Choice>({
    reviewers: [],
    includeContext: refersBack(question),
  })
  const { opinion, isBusy, error } = useOpinion(messageId)
  // Names of the open sections. Model IDs share this list with the fixed names "the question" and
  // "the answer", so these must stay distinct from any model ID.
  const [open, setOpen] = useState<readonly string[]>([])
  const toggle = (name: string) =>
    setOpen((names) =>
      names.includes(name) ? names.filter((other) => other !== name) : [...names, name],
    )
  /** The opinion that the user wants to replace by asking other reviewers. */
  const [passed, setPassed] = useState<Opinion | null>(null)
  // The comparison is by identity. As soon as useOpinion returns a different object, its reviews
  // appear, without a need to reset `passed`.
  const reviews = isBusy || opinion === passed ? [] : opinion.reviews
  // The expanded reviews are taken from `reviews` and not directly from `open`, which can still
  // contain models of an earlier opinion.
  usePanelAdapter({
    view: 'second_opinion',
    selected: {
      selected_reviewers: choice.reviewers.join(', '),
      expanded_reviews: reviews
        .filter(({ model }) => open.includes(model))
        .map(({ model }) => model)
        .join(', '),
    },
    filters: {
      include_context: choice.includeContext,
      question_expanded: open.includes('the question'),
      answer_expanded: open.includes('the answer'),
    },
    loading: isBusy,
  })

  // The promise is not awaited, because the outcome arrives through useOpinion, which supplies the
  // opinion, the busy state and the error.
  const ask = () =>
    void askForOpinion(messageId, {
      question,
      answer,
      original_model: originalModel,
      reviewer_models: choice.reviewers,
      include_context: choice.includeContext,
      thread_id: threadId,
    })

  return (
    <PanelFrame
      isOpen
      icon="search"
      title="Second Opinion"
      onClose={onClose}
      {...(isPhone && { backLabel: 'Chat', onBack: onClose })}
      footer={
        reviews.length > 0 && (
          <Conclusion
            summary={buildSecondOpinionSummary(opinion)}
            onInject={(text) => {
              // The summary is only placed in the chat input, where the user can still edit it.
              // Closing the panel then returns them to the conversation.
              chat.prefillInput({ text })
              onClose()
            }}
            onAskAgain={() => setPassed(opinion)}
          />
        )
      }
    >
      {question && (
        <Excerpt
          title="YOUR QUESTION"
          lines={3}
          isOpen={open.includes('the question')}
          onToggle={() => toggle('the question')}
        >
          <p>{question}</p>
        </Excerpt>
      )}
      <Excerpt
        title="ORIGINAL ANSWER"
        lines={4}
        isOpen={open.includes('the answer')}
        onToggle={() => toggle('the answer')}
      >
        <Markdown text={answer} />
      </Excerpt>
      {reviews.length === 0 && (
        <ReviewChoice
          choice={choice}
          onChange={setChoice}
          suggestsContext={refersBack(question)}
          isLoading={isBusy}
          error={error}
          onAsk={ask}
        />
      )}
      {isBusy && (
        <output className="qv-second-opinion-wait">
          <Spinner />
          <span>Consulting other AI models...</span>
          <small>This may take 15-30 seconds</small>
        </output>
      )}
      {reviews.length > 0 && <Reviews opinion={opinion} open={open} onToggle={toggle} />}
    </PanelFrame>
  )
}

interface ConclusionProps {
  /** Empty if there is no result. */
  summary: string
  onInject: (summary: string) => void
  onAskAgain: () => void
}

/**
 * An empty summary disables copying and injecting, as there is no text to pass on. Asking again
 * stays possible, and its label changes to "Try again".
 */
function Conclusion({ summary, onInject, onAskAgain }: ConclusionProps) {
  // While `result` is set, it replaces the "Copy" label. The label is a live region, so screen
  // readers announce the change.
  const { result, copy } = useCopy()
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
