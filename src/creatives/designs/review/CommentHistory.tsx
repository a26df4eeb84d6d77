import { Badge, Button, EmptyState, List, Row } from '../../../kit/ui/index.ts'
import { formatDateTime } from '../../../lib/time.ts'
import type { ReviewAnchor, ReviewEvent, ReviewPage } from './review.ts'

interface CommentHistoryProps {
  comments: readonly ReviewEvent[]
  /** The page that is displayed above the list. */
  page: ReviewPage
  pageIndex: number
  /** Whether each comment is resolved, by the comment's ID. */
  resolvedById: Readonly<Record<string, boolean>>
  isDisabled: boolean
  onResolve: (id: ReviewEvent['id']) => void
  onReopen: (id: ReviewEvent['id']) => void
}

/** Lists the comments on a version of a design, which can be marked as resolved. */
export function CommentHistory(props: CommentHistoryProps) {
  const { comments, page, pageIndex, resolvedById, isDisabled, onResolve, onReopen } = props
  if (comments.length === 0)
    return (
      <EmptyState icon="chat" title="No feedback yet" text="Your first comment will appear here." />
    )

  function getLocationLabel(anchor: ReviewAnchor | null): string {
    if (!anchor) return 'General'
    if (!anchor.object_id) return `Page ${anchor.page + 1}`
    // Only the objects of the displayed page are known here.
    if (anchor.page !== pageIndex) return 'Saved object'
    return page.objects.find(({ id }) => id === anchor.object_id)?.name || 'Saved object'
  }

  return (
    <List>
      {comments.map(
        ({ id, author, user_id: user, created_at: time, anchor, text, can_resolve }) => {
          const isResolved = resolvedById[id] === true
          return (
            <Row
              key={id}
              id={getCommentElementId(id)}
              title={text}
              note={`${author || `Reviewer #${user}`} · ${formatDateTime(time)} · ${getLocationLabel(anchor)}`}
              endContent={isResolved && <Badge tone="success">Resolved</Badge>}
              actions={
                <Button
                  size="small"
                  tone="quiet"
                  disabled={isDisabled || !can_resolve}
                  onClick={() => (isResolved ? onReopen(id) : onResolve(id))}
                >
                  {isResolved ? 'Reopen' : 'Resolve'}
                </Button>
              }
            />
          )
        },
      )}
    </List>
  )
}

/** Scrolls to a comment in the list of feedback, and expands the section that contains it. */
export function scrollToComment(id: ReviewEvent['id']): void {
  const entry = document.getElementById(getCommentElementId(id))
  const section = entry?.closest('details')
  if (section) section.open = true
  entry?.scrollIntoView({ block: 'nearest' })
}

const getCommentElementId = (id: ReviewEvent['id']) => `creative-feedback-${id}`
