import type { MouseEvent } from 'react'
import { ArtworkImage } from '../../../kit/ui/index.ts'
import { scrollToComment } from './CommentHistory.tsx'
import {
  getReviewAnchorPosition,
  type ReviewAnchor,
  type ReviewEvent,
  type ReviewPage,
} from './review.ts'

interface CommentableArtworkProps {
  page: ReviewPage
  name: string
  /** The comments on this page. */
  comments: readonly ReviewEvent[]
  /** The spot or object that the user is commenting on. */
  draftAnchor: ReviewAnchor | null
  /** Called with a position in fractions of the page size. */
  onMark: (spot: { x: number; y: number }) => void
}

/**
 * A page of the reviewed design with its comments. Its aspect ratio reserves the space before the
 * picture has loaded.
 */
export function CommentableArtwork(props: CommentableArtworkProps) {
  const { page, name, comments, draftAnchor, onMark } = props
  const draftPosition = getReviewAnchorPosition(draftAnchor, page)

  function handleClick({ currentTarget, clientX, clientY, detail }: MouseEvent<HTMLElement>) {
    // A click by keyboard has no position, so mark the center.
    if (detail === 0) return onMark({ x: 0.5, y: 0.5 })
    const { left, top, width, height } = currentTarget.getBoundingClientRect()
    if (width === 0 || height === 0) return
    onMark({
      x: clampFraction((clientX - left) / width),
      y: clampFraction((clientY - top) / height),
    })
  }

  return (
    <div className="qv-review-artwork" style={{ aspectRatio: `${page.width} / ${page.height}` }}>
      <ArtworkImage src={page.artwork_url} alt={name} draggable={false} />
      <button
        type="button"
        aria-label="Artwork: click a spot or press Enter to mark its center"
        data-qv-shape-preserve=""
        onClick={handleClick}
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
      {draftPosition && (
        <span
          className="qv-review-pin"
          data-pending=""
          style={getPinStyle(draftPosition)}
          aria-hidden="true"
        >
          +
        </span>
      )}
    </div>
  )
}

const getPinStyle = ({ x, y }: { x: number; y: number }) => ({
  left: `${x * 100}%`,
  top: `${y * 100}%`,
})

const clampFraction = (fraction: number) => Math.min(1, Math.max(0, fraction))
