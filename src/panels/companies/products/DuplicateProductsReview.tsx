/*
 * Displays groups of similar products with a checkbox for each copy, where a tick means "remove".
 * The component holds no state of its own: the parent supplies the review and the selection, and
 * runs the actions behind the callbacks. One selection of product ids spans all groups, so the
 * removal button counts and submits ticks from the whole review. A text under each checkbox
 * describes the product for comparison.
 */
import type { useSelection } from '../../../kit/data/index.ts'
import { Button, CheckboxField, EmptyState, HintText, Section } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import type { CompanyProduct } from '../company.ts'
import { formatPrice } from '../prices.ts'
import type { DuplicateGroup, DuplicateReview } from './duplicates.ts'

interface DuplicateProductsReviewProps {
  review: DuplicateReview
  /** Ids of the products to remove. */
  selection: ReturnType<typeof useSelection<number>>
  /** Whether an action of the price book is running, such as the removal. */
  isBusy: boolean
  /**
   * Narrower than `isBusy`: it tells the removal apart from other actions, so that only the
   * removal shows progress on the Remove button.
   */
  isRemoving: boolean
  /** False while products have unsaved changes or are being imported. */
  canRemove: boolean
  onSelectIdenticalCopies: () => void
  onRemove: () => void
  onClose: () => void
}

/** Lists products that appear several times, and lets the user select the copies to remove. */
export function DuplicateProductsReview(props: DuplicateProductsReviewProps) {
  const { review, selection, isBusy, isRemoving, canRemove } = props
  const { onSelectIdenticalCopies, onRemove, onClose } = props
  const { groups } = review
  // The Remove button exists only while something is selected. During the removal it is shown as
  // busy and isn't disabled on account of `isBusy`, whereas another running action does disable
  // it.
  return (
    <section className="qv-company-card qv-shape-container" aria-label="Review duplicate products">
      <div className="qv-company-bar">
        <h4>Review duplicates ({formatCountWithNoun(groups.length, 'group')})</h4>
        <Button tone="quiet" size="small" disabled={isBusy} onClick={onClose}>
          Close
        </Button>
      </div>
      {groups.length === 0 ? (
        <EmptyState
          icon="check"
          title="No matching names and portions found."
          text="Products with different wording may still need manual review."
        />
      ) : (
        <>
          <HintText>Select only the copies to remove. Keep at least one in each group.</HintText>
          <div className="qv-company-bar">
            <Button size="small" disabled={isBusy} onClick={onSelectIdenticalCopies}>
              Select identical copies
            </Button>
            <Button
              size="small"
              disabled={isBusy || selection.ids.length === 0}
              onClick={selection.clear}
            >
              Clear selections
            </Button>
            {selection.ids.length > 0 && (
              <Button
                tone="danger"
                size="small"
                busy={isRemoving}
                disabled={!canRemove || (isBusy && !isRemoving)}
                onClick={onRemove}
              >
                Remove{' '}
                {formatCountWithNoun(selection.ids.length, 'selected copy', 'selected copies')}
              </Button>
            )}
          </div>
          {groups.map((group) => (
            <DuplicateGroupSection
              key={group.key}
              group={group}
              initiallyOpen={groups.length <= MAX_EXPANDED_GROUPS}
              disabled={isBusy}
              selection={selection}
            />
          ))}
        </>
      )}
    </section>
  )
}

/**
 * Up to this many groups, all of them start open; with 11 groups, all start closed.
 */
const MAX_EXPANDED_GROUPS = 10

interface GroupProps {
  group: DuplicateGroup
  initiallyOpen: boolean
  disabled: boolean
  selection: ReturnType<typeof useSelection<number>>
}

/**
 * The first copy gives the group its title, so the names of the others are only seen in their
 * checkbox labels. Each label includes the id because copies can have the same name.
 */
const DuplicateGroupSection = ({
  group: { items },
  initiallyOpen,
  disabled,
  selection,
}: GroupProps) => (
  <Section
    title={`${items[0]?.name ?? ''} — ${formatCountWithNoun(items.length, 'copy', 'copies')}`}
    hidesTitleFromAssistant
    initiallyOpen={initiallyOpen}
    mountOnOpen
  >
    {items.map((item) => (
      <CheckboxField
        key={item.id}
        label={`Remove #${item.id}: ${item.name}`}
        help={describeProduct(item)}
        disabled={disabled}
        value={selection.has(item.id)}
        onChange={() => selection.toggle(item.id)}
      />
    ))}
  </Section>
)

/**
 * Returns a text with the fields in which duplicates of a product can differ, so that the user can
 * compare them.
 */
function describeProduct(product: CompanyProduct): string {
  const { unit, price, price_range_min: min, price_range_max: max } = product
  const { category, description, sku } = product
  // Missing values are mostly spelled out, so that a gap is visible as a difference. A product
  // with unit "box", price 12.5, no minimum, maximum 20 and SKU "A1" gives "box · $12.50 · Range:
  // ? – $20.00 · No category · No description · SKU: A1". If both limits are null, the range is
  // `false` and gets filtered out, as does an empty SKU.
  return [
    unit || 'No portion specified',
    formatPrice(price) ?? 'Price not set',
    (min ?? max) !== null && `Range: ${formatPrice(min) ?? '?'} – ${formatPrice(max) ?? '?'}`,
    category || 'No category',
    description || 'No description',
    sku && `SKU: ${sku}`,
  ]
    .filter(Boolean)
    .join(' · ')
}
