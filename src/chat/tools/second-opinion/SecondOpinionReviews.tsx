import { ChevronDown, ChevronRight } from 'lucide-react'
import { EmojiText, UiIcon } from '../../../kit/icons/index.ts'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import { Badge, Button, type Tone } from '../../../kit/ui/index.ts'
import { joinFirstTwoPoints, type Opinion, type Review } from './reviews.ts'

interface ReviewsProps {
  opinion: Opinion
  /** Models whose full reviews are expanded. */
  expandedModels: readonly string[]
  onToggle: (model: string) => void
}

const VERDICTS: Record<string, { symbol: string; tone: Tone }> = {
  agree: { symbol: '🟢', tone: 'success' },
  partial: { symbol: '🟡', tone: 'warning' },
  disagree: { symbol: '🔴', tone: 'error' },
}
const UNKNOWN_VERDICT = { symbol: '⚪', tone: 'neutral' } as const

const getVerdictStyle = (verdict: string) =>
  (Object.hasOwn(VERDICTS, verdict) ? VERDICTS[verdict] : null) ?? UNKNOWN_VERDICT

export function SecondOpinionReviews({
  opinion: { reviews, consensus },
  expandedModels,
  onToggle,
}: ReviewsProps) {
  return (
    <>
      <section className="qv-second-opinion-reviews">
        <h3>REVIEWS</h3>
        {reviews.map((review) => (
          <SecondOpinionCard
            key={review.model}
            review={review}
            isOpen={expandedModels.includes(review.model)}
            onToggle={() => onToggle(review.model)}
          />
        ))}
      </section>
      {consensus && (
        <section className="qv-second-opinion-reviews">
          <h3>CONSENSUS</h3>
          {consensus.agreement !== null && (
            <Badge tone={getVerdictStyle(consensus.verdict).tone}>
              {consensus.agreement}% average agreement
            </Badge>
          )}
          <p>{consensus.summary}</p>
        </section>
      )}
    </>
  )
}

interface ReviewCardProps {
  review: Review
  isOpen: boolean
  onToggle: () => void
}

function SecondOpinionCard({ review, isOpen, onToggle }: ReviewCardProps) {
  const { symbol, tone } = getVerdictStyle(review.verdict)
  return (
    <article className="qv-second-opinion-review qv-shape-container">
      <header>
        <h4>{review.name}</h4>
        <Badge tone={tone}>
          <EmojiText text={symbol} />
          {review.verdict.toUpperCase()}
        </Badge>
        {review.agreement !== null && <small>{review.agreement}% agree</small>}
      </header>
      {review.error ? (
        <p data-tone="error">{review.error}</p>
      ) : (
        <>
          <p>{review.summary}</p>
          <ReviewPoints review={review} />
          {review.fullReview && review.fullReview !== review.summary && (
            <>
              <Button
                tone="quiet"
                size="small"
                icon={isOpen ? <ChevronDown /> : <ChevronRight />}
                aria-expanded={isOpen}
                onClick={onToggle}
              >
                {isOpen ? 'Show less' : 'Full review'}
              </Button>
              <AnimatedCollapse open={isOpen}>
                <p>{review.fullReview}</p>
              </AnimatedCollapse>
            </>
          )}
          {review.alternative && (
            <div>
              <strong>Alternative answer suggested:</strong>
              <p data-lines={isOpen ? undefined : 3}>{review.alternative}</p>
            </div>
          )}
        </>
      )}
    </article>
  )
}

function ReviewPoints({ review: { correct, incorrect, missing } }: { review: Review }) {
  const more = correct.length > 2 ? ` +${correct.length - 2} more` : ''
  const pointGroups = [
    { name: 'Correct', icon: 'check', tone: 'success', points: correct, more },
    { name: 'Issues', icon: 'close', tone: 'error', points: incorrect, more: '' },
    { name: 'Missing', icon: 'add', tone: 'info', points: missing, more: '' },
  ].filter(({ points }) => points.length > 0)
  return (
    <ul>
      {pointGroups.map(({ name, icon, tone, points, more: rest }) => (
        <li key={name} data-tone={tone}>
          <UiIcon name={icon} className="qv-text-icon" />
          <span>{`${name}: ${joinFirstTwoPoints(points, ', ')}${rest}`}</span>
        </li>
      ))}
    </ul>
  )
}
