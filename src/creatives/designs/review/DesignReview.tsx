import { useState, type ReactNode } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import {
  useActionRunner,
  useLoad,
  useRunWithAlertAfterLeaving,
  useBackgroundSaveTracker,
  type Action,
} from '../../../kit/data/index.ts'
import {
  AddFormSubmitButton,
  ArtworkImage,
  Badge,
  Button,
  confirmAction,
  EmptyState,
  FieldGrid,
  HelpTrigger,
  HintText,
  List,
  Notice,
  RecordStates,
  ActionError,
  Row,
  SelectField,
  TextAreaField,
  Toolbar,
  useToast,
} from '../../../kit/ui/index.ts'
import { createUuid } from '../../../lib/ids.ts'
import { createConcurrencyLimiter } from '../../../lib/createConcurrencyLimiter.ts'
import { formatDateTime } from '../../../lib/time.ts'
import { CreativeTaskStep } from '../../kit/CreativeTaskStep.tsx'
import {
  getReviewDraftStorageKey,
  finishSendingDraft,
  storeReviewDraft,
  MAX_LENGTH,
  markDraftAsSending,
  useReviewDraft,
  type ReviewDraft,
} from './drafts.ts'
import {
  loadReview,
  getReviewAnchorPosition,
  sendReviewEvent,
  createAnchorPayload,
  type CreativeReview,
  type ReviewAction,
  type ReviewAnchor,
  type ReviewEvent,
  type ReviewPage,
  type ReviewTarget,
} from './review.ts'
import './review.css'

export interface DesignReviewProps {
  /**
   * ID of one of the user's own designs. To review a copy that was shared with a project, use
   * `handoffId`.
   */
  designId?: number
  handoffId?: number
  revision: number
  /**
   * Whether the design has unsaved changes. They aren't part of any version, so they can't be
   * reviewed.
   */
  dirty?: boolean
  /** Inserts a text into the message field of the conversation. */
  onAsk?: (text: string) => void
}

const GUIDANCE =
  'Exact saved artwork review. Read creative_inspect reviews=true with this revision and design_id OR handoff_id. Use creative_review for explicitly requested feedback. Approval/changes/withdraw/resolve are human panel actions; each decision applies only to its reviewer, scope and revision. A newer design never inherits approval. Shared artwork is not access to private design notes.'

/**
 * Shows the feedback and decisions about one saved version of a design, and lets the user add to
 * them. Feedback doesn't change the design.
 */
export default function DesignReview(props: DesignReviewProps) {
  const { designId = 0, handoffId, revision } = props
  const target: ReviewTarget = handoffId
    ? { handoff_id: handoffId, revision }
    : { design_id: designId, revision }
  const key = JSON.stringify(target)
  const review = useLoad(['design review', key], (signal) => loadReview(target, signal), {
    reloadOn: ['creatives', 'projects'],
  })
  const isShared = handoffId !== undefined
  return (
    <section className="qv-design-review" aria-label="Revision review">
      <div>
        <Toolbar>
          <strong>
            {isShared ? 'Shared' : 'Private'} feedback · version {revision}
          </strong>
          <HelpTrigger family="assistant-help" title="Who can see this review?">
            {isShared
              ? 'Feedback here is visible to eligible members of this Project. Decisions apply only to this exact shared page revision.'
              : 'Private review. Use Connections → Project review to share a page with your team. Decisions apply only to this exact design revision.'}
          </HelpTrigger>
          <Button
            tone="quiet"
            size="small"
            icon="refresh"
            title="Reload comments and decisions for this version"
            busy={review.refreshing}
            onClick={() => void review.reload()}
          >
            Refresh feedback
          </Button>
        </Toolbar>
        <HintText>
          Use this space to keep notes about version {revision} before you print or share it.
          Feedback and decisions are saved with this version; they do not change the design or
          publish it.
        </HintText>
        <RecordStates load={review}>
          {(data) => (
            <DesignReviewContent
              key={key}
              {...props}
              review={data}
              target={target}
              reload={review.reload}
            />
          )}
        </RecordStates>
      </div>
    </section>
  )
}

interface ReviewContentProps extends DesignReviewProps {
  review: CreativeReview
  target: ReviewTarget
  reload: () => Promise<boolean>
}

/**
 * Returns a feedback draft that fits the displayed version of the design. If this version doesn't
 * have the page that the draft is about, the draft moves to the first page and loses its marked
 * spot.
 */
function moveDraftToExistingPage(
  draft: ReviewDraft,
  pages: CreativeReview['source']['pages'],
): ReviewDraft {
  return String(draft.page) in pages
    ? draft
    : { ...draft, page: Number(Object.keys(pages)[0]), anchor: null }
}

function DesignReviewContent(props: ReviewContentProps) {
  const { review, target, reload, designId, handoffId, revision, dirty = false, onAsk } = props
  const { pages, current_revision: current, title } = review.source
  const key = getReviewDraftStorageKey(review, target)
  const { draft: storedDraft, isAtRisk } = useReviewDraft(key)
  const draft = moveDraftToExistingPage(storedDraft, pages)
  const toast = useToast(6500)
  const action = useActionRunner()
  const backgroundSaves = useBackgroundSaveTracker()
  const runWithAlert = useRunWithAlertAfterLeaving()
  const [lastAction, setLastAction] = useState<ReviewAction>('comment')
  const [runInSequence] = useState(() => createConcurrencyLimiter(1))
  const pageKey = String(draft.page)
  const page = pages[pageKey]!
  const changeReviewDraft = (changes: Partial<ReviewDraft>) =>
    storeReviewDraft(key, { ...draft, ...changes })
  const comments = review.events.filter((event) => event.action === 'comment')
  usePanelAdapter({
    view: handoffId ? 'Project artwork review' : 'Design review',
    selected: {
      design_id: designId,
      handoff_id: handoffId,
      revision,
      page: Number(pageKey),
      object_id: draft.anchor?.object_id,
    },
    draft: {
      feedback: draft.text,
      anchor: JSON.stringify(draft.anchor),
      review_decisions: JSON.stringify(review.decisions),
      feedback_count: comments.length,
    },
    dirty: dirty || draft.text !== '',
    loading: action.busy,
    guidance: GUIDANCE,
  })

  const runReviewAction = (name: string, work: () => Promise<void>) =>
    void action.run(name, () =>
      backgroundSaves.save(() => runWithAlert(`Feedback on “${title}”`, work)),
    )
  const sendReviewAction = (actionName: ReviewAction, extraFields?: object) => {
    setLastAction(actionName)
    runReviewAction(actionName, async () => {
      const message = await runInSequence(() => sendReviewEvent(target, actionName, extraFields))
      if (message) toast(message)
      await reload()
    })
  }
  const sendComment = () => {
    setLastAction('comment')
    markDraftAsSending(key, draft)
    const { text, anchor } = draft
    const sendCommentDraft = () =>
      sendReviewEvent(target, 'comment', { text, anchor: anchor && createAnchorPayload(anchor) })
    runReviewAction(`comment ${createUuid()}`, async () => {
      let message = ''
      try {
        message = await runInSequence(sendCommentDraft)
      } catch (failure) {
        finishSendingDraft(key, draft, false)
        throw failure
      }
      finishSendingDraft(key, draft, true)
      if (message) toast(message)
      await reload()
    })
  }
  /** Renders the error of the last review action, if it was one of `actions`. */
  const renderActionError = (...actions: ReviewAction[]) =>
    actions.includes(lastAction) && <ActionError>{action.error}</ActionError>
  const isDisabled = action.busy || dirty
  const object = page.objects.find(({ id }) => id === draft.anchor?.object_id)
  return (
    <>
      {dirty && (
        <HintText>
          Save or discard your design draft before recording feedback or a decision.
        </HintText>
      )}
      {isAtRisk && (
        <Notice tone="warning">
          Feedback is kept while this app stays open, but browser recovery is unavailable. Submit it
          before reloading.
        </Notice>
      )}
      <div className="qv-review-compose">
        <CommentableArtwork
          page={page}
          name={`${title}, saved revision ${revision}`}
          comments={comments.filter(({ anchor }) => String(anchor?.page) === pageKey)}
          anchor={draft.anchor}
          onMark={(spot) =>
            changeReviewDraft({
              page: Number(pageKey),
              anchor: { page: Number(pageKey), object_id: '', ...spot },
            })
          }
        />
        <div>
          <h4>Leave feedback on this version</h4>
          <HintText>
            Click the artwork to mark a spot, choose an item below, or leave a general comment.
          </HintText>
          <FieldGrid>
            {Object.keys(pages).length > 1 && (
              <SelectField
                label="Reviewed page"
                options={Object.entries(pages).map(([value, { title: label }]) => ({
                  value,
                  label,
                }))}
                value={pageKey}
                onChange={(next) => changeReviewDraft({ page: Number(next), anchor: null })}
              />
            )}
            <SelectField
              label="Feedback object"
              options={[
                { value: '', label: 'General feedback / click artwork' },
                ...page.objects.map(({ id, name }) => ({ value: id, label: name })),
              ]}
              value={object?.id ?? ''}
              onChange={(id) =>
                changeReviewDraft({
                  anchor: id ? { page: Number(pageKey), object_id: id, x: null, y: null } : null,
                })
              }
            />
            <TextAreaField
              label="Review feedback"
              placeholder="What should we refine?"
              maxLength={MAX_LENGTH}
              help={
                object
                  ? `Object: ${object.name}`
                  : draft.anchor
                    ? 'Location selected.'
                    : 'General feedback selected.'
              }
              value={draft.text}
              disabled={dirty}
              onChange={(text) => changeReviewDraft({ text })}
            />
          </FieldGrid>
          <Toolbar>
            <AddFormSubmitButton
              form={{
                isAdding: action.running.some((name) => name.startsWith('comment')),
                canAdd: draft.text.trim() !== '',
              }}
              disabled={dirty}
              onClick={sendComment}
            >
              Save feedback
            </AddFormSubmitButton>
            {onAsk && (
              <Button
                tone="quiet"
                onClick={() =>
                  onAsk(
                    `Read the feedback for ${handoffId ? `shared artwork #${handoffId}` : `design #${designId}`}, revision ${revision}. Help me assess it and discuss improvements. Do not approve or publish anything.`,
                  )
                }
              >
                Discuss with Quorvin
              </Button>
            )}
            {draft.anchor && (
              <Button tone="quiet" onClick={() => changeReviewDraft({ anchor: null })}>
                Clear selection
              </Button>
            )}
            {draft.text && (
              <Button
                tone="quiet"
                onClick={() => {
                  if (confirmAction('Discard this unsent feedback?'))
                    changeReviewDraft({ text: '', anchor: null })
                }}
              >
                Discard feedback draft
              </Button>
            )}
          </Toolbar>
          {renderActionError('comment')}
        </div>
      </div>
      <ReviewDecisionForm
        review={review}
        revision={revision}
        isOlder={current !== null && current !== revision}
        isDisabled={isDisabled}
        onDecide={(what) => sendReviewAction(what)}
      >
        {renderActionError('approve', 'request_changes', 'withdraw')}
      </ReviewDecisionForm>
      <CreativeTaskStep
        title={`Feedback history · ${comments.length}`}
        hint="Read earlier comments and resolve completed changes"
      >
        {renderActionError('resolve', 'reopen')}
        <CommentHistory
          comments={comments}
          page={page}
          pageKey={pageKey}
          resolved={review.resolved}
          action={action}
          isDisabled={isDisabled}
          onResolve={(comment_id, isDone) =>
            sendReviewAction(isDone ? 'reopen' : 'resolve', { comment_id })
          }
        />
      </CreativeTaskStep>
    </>
  )
}

interface ArtworkProps {
  page: ReviewPage
  name: string
  comments: readonly ReviewEvent[]
  anchor: ReviewAnchor | null
  onMark: (spot: { x: number; y: number }) => void
}

const clampFraction = (fraction: number) => Math.min(1, Math.max(0, fraction))

/**
 * A page of the reviewed design with its comments. Its aspect ratio reserves the space before the
 * picture has loaded.
 */
function CommentableArtwork({ page, name, comments, anchor, onMark }: ArtworkProps) {
  const anchorPosition = getReviewAnchorPosition(anchor, page)
  const getPinStyle = ({ x, y }: { x: number; y: number }) => ({
    left: `${x * 100}%`,
    top: `${y * 100}%`,
  })
  return (
    <div className="qv-review-artwork" style={{ aspectRatio: `${page.width} / ${page.height}` }}>
      <ArtworkImage src={page.artwork_url} alt={name} draggable={false} />
      <button
        type="button"
        aria-label="Artwork: click a spot or press Enter to mark its center"
        data-qv-shape-preserve=""
        onClick={({ currentTarget, clientX, clientY, detail }) => {
          const box = currentTarget.getBoundingClientRect()
          // A click by keyboard has no position, so mark the center.
          if (detail === 0) onMark({ x: 0.5, y: 0.5 })
          else if (box.width && box.height)
            onMark({
              x: clampFraction((clientX - box.left) / box.width),
              y: clampFraction((clientY - box.top) / box.height),
            })
        }}
      />
      {comments.map((comment, index) => {
        const spot = getReviewAnchorPosition(comment.anchor, page)
        return (
          spot && (
            <button
              key={comment.id}
              type="button"
              className="qv-review-pin"
              style={getPinStyle(spot)}
              title={comment.text}
              aria-label={`Feedback ${index + 1}`}
              onClick={() => scrollToComment(comment.id)}
            >
              {index + 1}
            </button>
          )
        )
      })}
      {anchorPosition && (
        <span
          className="qv-review-pin"
          data-pending=""
          style={getPinStyle(anchorPosition)}
          aria-hidden="true"
        >
          +
        </span>
      )}
    </div>
  )
}

const getCommentElementId = (id: ReviewEvent['id']) => `creative-feedback-${id}`

/** Scrolls to a comment in the list of feedback, and expands the section that contains it. */
function scrollToComment(id: ReviewEvent['id']): void {
  const entry = document.getElementById(getCommentElementId(id))
  const section = entry?.closest('details')
  if (section) section.open = true
  entry?.scrollIntoView({ block: 'nearest' })
}

interface DecisionsProps {
  review: CreativeReview
  revision: number
  isOlder: boolean
  isDisabled: boolean
  onDecide: (action: ReviewAction) => void
  /** The error of the last decision, such as an approval that couldn't be saved. */
  children: ReactNode
}

const DECISION_LABELS: Readonly<Record<string, string>> = {
  approve: 'Approved',
  request_changes: 'Changes requested',
  withdraw: 'Decision withdrawn',
}

function ReviewDecisionForm(props: DecisionsProps) {
  const { review, revision, isOlder, isDisabled, onDecide, children } = props
  return (
    <CreativeTaskStep title="Is this version ready?" hint="optional">
      <p>
        Keep a record that this version is ready, or that it needs more work. Your decision appears
        below and stays with this exact version.
      </p>
      <HintText>
        This does not change the artwork, start edits, publish it, or notify a client. Use “Discuss
        with Quorvin” to plan changes from your feedback.
      </HintText>
      {isOlder && (
        <HintText>
          You are reviewing an older version. You can leave feedback; open the current version to
          approve it.
        </HintText>
      )}
      <Toolbar>
        <Button disabled={isDisabled || isOlder} onClick={() => onDecide('approve')}>
          Approve this version
        </Button>
        <Button disabled={isDisabled} onClick={() => onDecide('request_changes')}>
          Needs changes
        </Button>
        <Button tone="quiet" disabled={isDisabled} onClick={() => onDecide('withdraw')}>
          Clear my decision
        </Button>
      </Toolbar>
      {children}
      {review.decisions.length === 0 && (
        <HintText>No decision recorded for this version yet.</HintText>
      )}
      {review.decisions.map(({ user_id: user, author, action, created_at: time }) => (
        <p key={user}>
          {author || `Reviewer #${user}`} · {DECISION_LABELS[action] ?? action} · revision{' '}
          {revision} · {formatDateTime(time)}
        </p>
      ))}
    </CreativeTaskStep>
  )
}

interface CommentHistoryProps {
  comments: readonly ReviewEvent[]
  page: ReviewPage
  pageKey: string
  resolved: Readonly<Record<string, boolean>>
  action: Action
  isDisabled: boolean
  onResolve: (id: ReviewEvent['id'], isDone: boolean) => void
}

function CommentHistory(props: CommentHistoryProps) {
  const { comments, page, pageKey, resolved, isDisabled, onResolve } = props
  if (comments.length === 0)
    return (
      <EmptyState icon="chat" title="No feedback yet" text="Your first comment will appear here." />
    )
  const getCommentLocationLabel = (anchor: ReviewAnchor | null) => {
    if (!anchor) return 'General'
    if (!anchor.object_id) return `Page ${anchor.page + 1}`
    const isShown = String(anchor.page) === pageKey
    return (
      (isShown && page.objects.find(({ id }) => id === anchor.object_id)?.name) || 'Saved object'
    )
  }
  return (
    <List>
      {comments.map(
        ({ id, author, user_id: user, created_at: time, anchor, text, can_resolve }) => {
          const isDone = resolved[id] === true
          return (
            <Row
              key={id}
              id={getCommentElementId(id)}
              title={text}
              note={`${author || `Reviewer #${user}`} · ${formatDateTime(time)} · ${getCommentLocationLabel(anchor)}`}
              endContent={isDone && <Badge tone="success">Resolved</Badge>}
              actions={
                <Button
                  size="small"
                  tone="quiet"
                  disabled={isDisabled || !can_resolve}
                  onClick={() => onResolve(id, isDone)}
                >
                  {isDone ? 'Reopen' : 'Resolve'}
                </Button>
              }
            />
          )
        },
      )}
    </List>
  )
}
