import type { ReactNode } from 'react'
import { useLoad } from '../../../kit/data/index.ts'
import { Button, HelpTrigger, HintText, RecordOrStatus, Toolbar } from '../../../kit/ui/index.ts'
import { DesignReviewContent } from './DesignReviewContent.tsx'
import { loadReview, type ReviewTarget } from './review.ts'
import './review.css'

/** Either one of the user's own designs, or a copy of a design that was shared with a project. */
type ReviewedDesign =
  | { designId: number; handoffId?: undefined }
  | { designId?: undefined; handoffId: number }

type DesignReviewProps = ReviewedDesign & {
  revision: number
  /**
   * Whether the design has unsaved changes. They aren't part of any version, so they can't be
   * reviewed.
   */
  dirty?: boolean
  /** Inserts a text into the message field of the conversation. */
  onAsk?: (text: string) => void
  /** The select field for the version to review. */
  revisionControl?: ReactNode
}

/**
 * Shows the feedback and decisions about one saved version of a design, and lets the user add to
 * them. Feedback doesn't change the design.
 */
export default function DesignReview(props: DesignReviewProps) {
  const { designId, handoffId, revision, dirty = false, onAsk, revisionControl } = props
  const isShared = handoffId !== undefined
  const target: ReviewTarget = isShared
    ? { handoff_id: handoffId, revision }
    : { design_id: designId, revision }
  const key = JSON.stringify(target)
  const review = useLoad(['design review', key], (signal) => loadReview(target, signal), {
    reloadOn: ['creatives', 'projects'],
  })
  return (
    <section className="qv-design-review" aria-label="Revision review">
      <div>
        <Toolbar>
          {revisionControl}
          <strong>
            {isShared ? 'Shared' : 'Private'} feedback · version {revision}
          </strong>
          <HelpTrigger variant="assistant-help" title="Who can see this review?">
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
        <RecordOrStatus loadState={review}>
          {(data) => (
            <DesignReviewContent
              key={key}
              review={data}
              target={target}
              hasUnsavedDesignChanges={dirty}
              reload={review.reload}
              onAsk={onAsk}
            />
          )}
        </RecordOrStatus>
      </div>
    </section>
  )
}
