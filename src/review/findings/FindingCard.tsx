/*
 * Renders one finding as a collapsible card, with a summary that is always visible and details
 * that hold the actions. The finding and the callbacks come from the parent. The card itself only
 * keeps what decides whether it starts open, and the details track the progress and error of the
 * resolve action. Unsaved replacement texts live in `drafts`, outside the card, under the
 * finding's id as a string. That is how a newly mounted card recognizes that the user was typing
 * and restores the focus.
 */
import { memo, useEffect, useRef, useState, type ReactNode } from 'react'
import type { KeptForms } from '../../kit/context/index.ts'
import { useActionRunner, useHasEverBeenTrue } from '../../kit/data/index.ts'
import {
  Badge,
  Button,
  expandAncestorDetails,
  NewTabLink,
  ActionError,
  Section,
} from '../../kit/ui/index.ts'
import { isWebAddress } from '../../lib/urls.ts'
import { flashElement } from '../document/flashElement.ts'
import type { FindingOpinion, Id, ReviewFinding } from '../record/review.ts'
import { clauseCategoryLabel, REVIEWER_STANCES, SEVERITY_LABELS } from '../record/vocabulary.ts'
import {
  canFindInDocument,
  hasAgreementWithoutObjection,
  hasReviewerObjection,
  describeDocumentAnchor,
} from './evidence.ts'
import { FindingReplacementText } from './FindingReplacementText.tsx'

/**
 * Props that all cards of a list share. Pass the same functions on each render, so that a card only
 * re-renders when its finding changes.
 */
export interface SharedCardProps {
  onToggleResolved: (finding: ReviewFinding) => Promise<void>
  /**
   * The editor passes the text trimmed and waits for the promise, so a rejection must signal that
   * saving failed.
   */
  onSaveReplacement: (findingId: Id, text: string) => Promise<void>
  /**
   * Called for each click on the summary, whether it opens or closes the card.
   */
  onSelect: (findingId: Id) => void
  onFindInDocument: (findingId: Id) => void
  /** The unsaved replacement texts of all findings. */
  drafts: KeptForms
}

interface FindingCardProps extends SharedCardProps {
  /**
   * `memo` compares this by identity, so a changed finding must be a new object. A mutated one
   * wouldn't re-render the card.
   */
  finding: ReviewFinding
  /**
   * Only sets an attribute on the card. Selecting a finding doesn't open it.
   */
  isSelected: boolean
  /** Opens the card and scrolls to it each time this number increases. */
  scrollRequestCount: number
}

export const FindingCard = memo(function FindingCard(props: FindingCardProps) {
  const { finding, isSelected, scrollRequestCount, onSelect, drafts } = props
  const { id, severity, opinions, foundBy } = finding
  const card = useRef<HTMLLIElement>(null)
  // An objection opens the card, even if it arrives later. The card then stays open, because the
  // user may be reading it.
  const hasBeenDisputed = useHasEverBeenTrue(hasReviewerObjection(opinions))
  // Read only once, on mount. The editor calls `drafts.getOrCreate` with the same key, so checking
  // on each render could turn this true during editing and trigger the focus effect below.
  const [hadDraft] = useState(() => drafts.has(String(id)))
  useEffect(() => {
    // 0 means that there was no request yet, so a card that mounts normally doesn't flash.
    if (scrollRequestCount > 0 && card.current) flashElement(card.current)
  }, [scrollRequestCount])
  // If the card has moved here from another group while the user was typing in it, let them
  // continue typing.
  useEffect(() => {
    if (!hadDraft) return
    // Expand first, because an element inside closed details can't receive focus. The editor only
    // exists if the finding has a recommended action. Without one, there is no textarea and the
    // focus stays where it is.
    expandAncestorDetails(card.current)
    card.current?.querySelector('textarea')?.focus()
  }, [hadDraft])
  // `|| undefined` makes React omit an attribute. With `false`, it would write
  // `data-selected="false"`, which a `[data-selected]` selector still matches. `data-disputed`
  // follows the current opinions, whereas `hasBeenDisputed` stays true once set.
  return (
    // A click on the card's head is a click on the summary, which also works by keyboard.
    // oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-noninteractive-element-interactions
    <li
      ref={card}
      className="qv-finding qv-shape-container"
      data-finding-card={id}
      data-severity={severity}
      data-selected={isSelected || undefined}
      data-disputed={hasReviewerObjection(opinions) || undefined}
      data-resolved={finding.resolved || undefined}
      onClick={({ target }) => {
        // Clicks bubble up from the whole card, including the buttons in the details, so only
        // those inside the summary count. The check is for `Element` rather than `HTMLElement`,
        // because the target can also be an SVG icon.
        if (target instanceof Element && target.closest('summary')) onSelect(id)
      }}
    >
      {foundBy && (
        <p className="qv-finding-source" data-tone="info">
          Found by {foundBy} on second pass
        </p>
      )}
      <Section
        title={<FindingHeader finding={finding} />}
        openSignal={scrollRequestCount}
        initiallyOpen={hasBeenDisputed || hadDraft}
        mountOnOpen
      >
        <FindingDetails {...props} />
      </Section>
    </li>
  )
})

/**
 * The resolved badge doesn't depend on the opinions, so a finding can be shown as disputed and
 * resolved at the same time.
 */
function FindingHeader({ finding }: { finding: ReviewFinding }) {
  const { severity, category, risk, resolved, opinions } = finding
  return (
    <span className="qv-finding-head">
      <span>
        <Badge tone={severity}>{SEVERITY_LABELS[severity]}</Badge>
        {category && <small>{clauseCategoryLabel(category)}</small>}
        <span className="qv-finding-signs">
          {hasAgreementWithoutObjection(opinions) &&
            opinions.map(({ id, verdict, reviewer }) => {
              // The verdict selects the color and the tooltip, which joins the reviewer's name and
              // the label in lower case.
              const { label, tone } = REVIEWER_STANCES[verdict]
              return (
                <Badge key={id} tone={tone} title={`${reviewer} ${label.toLowerCase()}`}>
                  ✓ {reviewer}
                </Badge>
              )
            })}
          {hasReviewerObjection(opinions) && (
            <Badge tone="warning" icon="bolt">
              Disputed
            </Badge>
          )}
          {resolved && <Badge tone="success">✓ Resolved</Badge>}
        </span>
      </span>
      <span>{risk}</span>
    </span>
  )
}

/**
 * Shows the location in every case and leaves out other fields that are empty. The replacement
 * text depends on `action`, so a finding without a recommended action offers no editor. A citation
 * only becomes a link if `isWebAddress` accepts its URL. Otherwise it appears as plain text and
 * the URL is never used as an `href`.
 */
function FindingDetails({
  finding,
  onToggleResolved,
  onSaveReplacement,
  onFindInDocument,
  drafts,
}: FindingCardProps) {
  // `run` and `getError` below must use the same key, `resolve`, or the button's error wouldn't be
  // displayed.
  const action = useActionRunner()
  const { id, risk, resolved, opinions, citation, citationUrl } = finding
  return (
    <>
      <FindingField title="Location">{describeDocumentAnchor(finding.anchor)}</FindingField>
      {canFindInDocument(finding) && (
        <Button
          size="small"
          icon="search"
          title="Scroll the document to this clause"
          onClick={() => onFindInDocument(id)}
        >
          Find in document
        </Button>
      )}
      {finding.clause && (
        <FindingField title={`Clause${finding.isFromImage ? ' · read from page image' : ''}`}>
          <q className="qv-clause">{finding.clause}</q>
        </FindingField>
      )}
      {finding.standard && <FindingField title="Company Standard">{finding.standard}</FindingField>}
      {finding.deviation && <FindingField title="Deviation">{finding.deviation}</FindingField>}
      {finding.action && (
        <>
          <FindingField title="Recommended Action">{finding.action}</FindingField>
          <FindingReplacementText finding={finding} drafts={drafts} onSave={onSaveReplacement} />
        </>
      )}
      {citation && (
        <FindingField title="Citation">
          {isWebAddress(citationUrl) ? (
            <NewTabLink href={citationUrl}>{citation}</NewTabLink>
          ) : (
            citation
          )}
        </FindingField>
      )}
      {opinions.length > 0 && (
        <FindingField title={`Reviewer Opinions (${opinions.length})`}>
          {opinions.map((opinion) => (
            <ReviewerOpinionRow key={opinion.id} opinion={opinion} />
          ))}
        </FindingField>
      )}
      <footer>
        <Button
          size="small"
          tone={resolved ? 'quiet' : 'secondary'}
          busy={action.busy}
          onClick={() => void action.run('resolve', `“${risk}”`, () => onToggleResolved(finding))}
        >
          {resolved ? 'Mark unresolved' : '✓ Mark resolved'}
        </Button>
      </footer>
      {/* Show the error below the button, so that the button doesn't move when the error
          disappears. */}
      <ActionError onDismiss={action.clearError}>{action.getError('resolve')}</ActionError>
    </>
  )
}

/**
 * The content is in a `div` because it can contain block elements, such as the opinion rows, which
 * aren't valid inside a `p`.
 */
const FindingField = ({ title, children }: { title: string; children: ReactNode }) => (
  <div className="qv-finding-part">
    <h4>{title}</h4>
    <div>{children}</div>
  </div>
)

function ReviewerOpinionRow({ opinion }: { opinion: FindingOpinion }) {
  // This severity is the reviewer's own, not the finding's. The arrow before its label presents it
  // as a proposed change, and without a value there is no badge.
  const { verdict, reviewer, severity, commentary, alternative } = opinion
  // The icon is hidden from screen readers, because the label next to it already states the
  // verdict in words.
  const { icon, label, tone } = REVIEWER_STANCES[verdict]
  return (
    <div className="qv-opinion" data-tone={tone}>
      <p>
        <span aria-hidden="true">{icon}</span>
        <b>
          {reviewer} — {label}
        </b>
        {severity && <Badge tone={severity}>→ {SEVERITY_LABELS[severity]}</Badge>}
      </p>
      {commentary && <p>{commentary}</p>}
      {alternative && (
        <p>
          <i>Alt action: {alternative}</i>
        </p>
      )}
    </div>
  )
}
