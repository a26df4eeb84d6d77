import { usePanelAdapter } from '../../../kit/context/index.ts'
import type { ReviewDraft } from './drafts.ts'
import type { CreativeReview, ReviewEvent, ReviewTarget } from './review.ts'

interface ReviewState {
  target: ReviewTarget
  draft: ReviewDraft
  decisions: CreativeReview['decisions']
  comments: readonly ReviewEvent[]
  hasUnsavedDesignChanges: boolean
  isBusy: boolean
}

/** Tells the assistant which version the user is reviewing, and what they are writing about it. */
export function useShareReviewWithAssistant(state: ReviewState) {
  const { target, draft, decisions, comments } = state
  usePanelAdapter({
    view: 'handoff_id' in target ? 'Project artwork review' : 'Design review',
    selected: {
      ...target,
      page: draft.page,
      object_id: draft.anchor?.object_id,
    },
    draft: {
      feedback: draft.text,
      anchor: JSON.stringify(draft.anchor),
      review_decisions: JSON.stringify(decisions),
      feedback_count: comments.length,
    },
    dirty: state.hasUnsavedDesignChanges || draft.text !== '',
    loading: state.isBusy,
    guidance: GUIDANCE,
  })
}

const GUIDANCE =
  'Exact saved artwork review. Read creative_inspect reviews=true with this revision and design_id OR handoff_id. Use creative_review for explicitly requested feedback. Approval/changes/withdraw/resolve are human panel actions; each decision applies only to its reviewer, scope and revision. A newer design never inherits approval. Shared artwork is not access to private design notes.'
