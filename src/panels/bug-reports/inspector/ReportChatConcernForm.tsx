/*
 * Collects a concern about a flagged turn, and creates and runs a QA review of it. On submit, the
 * chosen scope and size are combined with the turn and its thread into the range that the reviewer
 * reads, and the finished review goes to `onReviewed`. The parent decides when the form
 * disappears.
 */
import { useForm } from '../../../kit/data/index.ts'
import {
  expandAncestorsAndScroll,
  Button,
  Notice,
  NumberField,
  ActionError,
  SelectField,
  TextAreaField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { createAndRunQaReview, type QaReview } from '../qa/reviews.ts'
import {
  getTurnRequestId,
  getReviewScope,
  type QaTrajectoryTurn,
  type ScopeType,
} from './trajectory.ts'

interface ConcernFormProps {
  turn: QaTrajectoryTurn
  threadId: number
  onReviewed: (review: QaReview) => void
  onCancel: () => void
}

/**
 * Only the last two scopes have a size, so the number field is disabled for the first.
 */
const SCOPES: { value: ScopeType; label: string }[] = [
  { value: 'turn', label: 'This exact turn' },
  { value: 'thread', label: 'Last N thread turns' },
  { value: 'time', label: 'Last N minutes' },
]

export function ReportChatConcernForm({ turn, threadId, onReviewed, onCancel }: ConcernFormProps) {
  // The size matters even while its field is disabled: a turn without a request id is reviewed as
  // the last 6 turns of the thread, unless the size was changed before.
  const form = useForm(
    // `size` is a number of turns or minutes, depending on the scope.
    { concern: '', expected: '', scope: 'turn' as ScopeType, size: 6 },
    async (values) => {
      const { concern, expected } = values
      // Limits the size again for the chosen scope. If 45 was entered for minutes and the scope is
      // then changed to turns, at most 12 turns are requested.
      const scope = getReviewScope(values.scope, values.size, turn, threadId)
      onReviewed(await createAndRunQaReview({ scope, concern, expected }))
      return values
    },
    { createsRecord: true },
  )
  const { scope, concern } = form.values
  return (
    <form ref={expandAncestorsAndScroll} className="qv-inspector-concern" onSubmit={form.submit}>
      <h3>Review concern</h3>
      <TextAreaField
        label="Concern"
        placeholder="What looked wrong?"
        autoFocus
        {...form.field('concern')}
      />
      <TextAreaField
        label="Expected"
        placeholder="What did you expect?"
        {...form.field('expected')}
      />
      <SelectField label="Scope" options={SCOPES} {...form.field('scope')} />
      <NumberField
        label={scope === 'time' ? 'Minutes' : 'Turns'}
        min={1}
        max={scope === 'time' ? 60 : 12}
        reportsOnBlur
        valueIfEmpty={1}
        disabled={scope === 'turn'}
        {...form.field('size')}
      />
      {scope === 'turn' && !getTurnRequestId(turn) && (
        <Notice tone="warning">
          This legacy turn has no exact request ID; the reviewer will use a bounded thread window.
        </Notice>
      )}
      <ActionError>{form.error}</ActionError>
      <Toolbar>
        <Button type="submit" tone="primary" busy={form.saving} disabled={!concern.trim()}>
          Run bounded review
        </Button>
        <Button
          onClick={() => {
            // Drops the entered text before `onCancel`, which removes the form from the page.
            form.discard()
            onCancel()
          }}
        >
          Cancel
        </Button>
      </Toolbar>
    </form>
  )
}
