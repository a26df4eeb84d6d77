import { Badge, Spinner, type Tone } from '../../kit/ui/index.ts'
import type { DoubleCheckReviewer } from '../record/review.ts'

const STATES: Readonly<Record<string, readonly [sign: string, word: string, tone: Tone]>> = {
  completed: ['✓', 'done', 'success'],
  failed: ['✗', 'failed', 'error'],
}

/** Shows how far each AI reviewer is with the second opinion. */
export const DoubleCheckProgress = ({
  reviewers,
}: {
  reviewers: readonly DoubleCheckReviewer[]
}) => (
  <div className="qv-double-check" role="status">
    <p>
      <Spinner /> Double-checking your review…
    </p>
    <p>
      {reviewers.map(({ id, name, status }) => {
        const [sign, word, tone] = STATES[status] ?? ['⋯', 'analyzing', 'neutral']
        return (
          <Badge key={id} tone={tone}>
            {sign} {name} {word}
          </Badge>
        )
      })}
    </p>
    <small>
      <i>This may take 30–90 seconds. Reviewers run in parallel.</i>
    </small>
  </div>
)
