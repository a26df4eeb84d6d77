/*
 * Lays out a review's findings from `record`, together with the other blocks that belong to them.
 * The findings are first split by the configured trades, then each half is grouped by severity,
 * and both halves draw their cards through the same helper. Props meant for the cards pass through
 * unchanged, so card state such as drafts is owned further up. Drafts whose finding has gone come
 * first, because they have no card left to appear in. Whether a severity section is open is
 * decided once, when it first appears, and later data doesn't change that.
 */
import { memo, useState, type ReactNode } from 'react'
import { EmptyState, Notice, Section, Skeleton } from '../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../lib/text.ts'
import { AdvisoryCard } from '../pieces.tsx'
import type { ScrollRequest } from '../document/useScrollToFinding.ts'
import { ReviewNoticesList } from '../notices/ReviewNoticesList.tsx'
import {
  isReviewSynthesisPending,
  type DocumentReview,
  type Id,
  type ReviewFinding,
} from '../record/review.ts'
import { SEVERITY_LABELS, type Severity } from '../record/vocabulary.ts'
import { FindingCard, type SharedCardProps } from './FindingCard.tsx'
import { OrphanedClauseDrafts } from './OrphanedClauseDrafts.tsx'
import { groupFindingsBySeverity, splitFindingsByRelevance } from './groupFindings.ts'
import './findings.css'

interface FindingsListProps extends SharedCardProps {
  record: DocumentReview
  /**
   * With null, no card is marked as selected.
   */
  selectedId: Id | null
  scrollRequest: ScrollRequest
}

/**
 * The review's findings that affect the configured trades, most severe first. Below them are the
 * findings that only affect other trades, and the drafted notices.
 */
export function FindingsList({
  record,
  selectedId,
  scrollRequest,
  ...sharedCardProps
}: FindingsListProps) {
  const { findings, advisories, notices, trades } = record
  // Without configured trades every finding counts as relevant, so `otherFindings` is empty and
  // neither the notice nor the section about other trades appears. With the trades ['roofing'], a
  // finding for ['electrical'] goes to `otherFindings`, while one that names no trades stays
  // relevant.
  const { relevant: relevantFindings, other: otherFindings } = splitFindingsByRelevance(
    findings,
    trades,
  )
  const groups = groupFindingsBySeverity(relevantFindings, { newFirst: true })
  // Only relevant findings count here: a high finding outside the user's trades doesn't keep the
  // low section closed. For an empty list this is true, which has no effect, as there are no
  // groups then.
  const isAllLow = relevantFindings.every(({ severity }) => severity === 'low')
  // Used for relevant and other findings alike, so a card behaves the same in both places. Only
  // the card that the scroll request names receives its count; the rest get 0.
  const renderFindingCards = (group: readonly ReviewFinding[]) => (
    <ul className="qv-finding-cards">
      {group.map((finding) => (
        <FindingCard
          key={finding.id}
          {...sharedCardProps}
          finding={finding}
          isSelected={finding.id === selectedId}
          scrollRequestCount={
            finding.id === scrollRequest.findingId ? scrollRequest.requestCount : 0
          }
        />
      ))}
    </ul>
  )
  // `OrphanedClauseDrafts` needs all findings, not just the relevant ones, or a draft for a
  // finding outside the user's trades would be reported as orphaned. `NoFindings` also looks at
  // the full list; if there are findings but none are relevant, the notice explains that instead.
  return (
    <div className="qv-findings">
      <OrphanedClauseDrafts drafts={sharedCardProps.drafts} findings={findings} />
      {findings.length === 0 && <NoFindings record={record} />}
      {advisories.length > 0 && <CodeAdvisoriesSection advisories={advisories} />}
      {relevantFindings.length === 0 && otherFindings.length > 0 && (
        <Notice>
          No findings affect your configured trades ({trades.join(', ')}).
          <br />
          {formatCountWithNoun(otherFindings.length, 'finding')} affecting other trades — see below.
        </Notice>
      )}
      {groups.map(({ severity, findings: group }) => (
        <FindingSeveritySection
          key={severity}
          severity={severity}
          count={group.length}
          initiallyOpen={severity !== 'low' || isAllLow}
        >
          {renderFindingCards(group)}
        </FindingSeveritySection>
      ))}
      {otherFindings.length > 0 && (
        <Section
          className="qv-finding-group"
          title={`${formatCountWithNoun(otherFindings.length, 'finding')} outside your trades`}
          hint={`${trades.slice(0, 3).join(', ')}${trades.length > 3 ? '…' : ''}`}
        >
          {groupFindingsBySeverity(otherFindings).map(({ severity, findings: group }) => (
            <div key={severity} className="qv-findings-outside">
              <h4 data-tone={severity}>
                {SEVERITY_LABELS[severity]} ({group.length})
              </h4>
              {renderFindingCards(group)}
            </div>
          ))}
        </Section>
      )}
      {notices.length > 0 && <ReviewNoticesList notices={notices} />}
    </div>
  )
}

interface SeverityGroupProps {
  severity: Severity
  count: number
  initiallyOpen: boolean
  children: ReactNode
}

/**
 * Findings of the same severity. Findings of low severity are only expanded at first if there are
 * no others. They stay expanded when more severe findings arrive later, because the user may be
 * reading them.
 */
function FindingSeveritySection({ severity, initiallyOpen, ...rest }: SeverityGroupProps) {
  // The state keeps the value of the first render, and the key by severity keeps the section
  // mounted. So a low section that started closed beside a high finding also stays closed when the
  // high finding disappears, although `initiallyOpen` is then true.
  const [isOpenAtFirst] = useState(initiallyOpen)
  return (
    <Section
      {...rest}
      className="qv-finding-group"
      title={`${SEVERITY_LABELS[severity]} severity`}
      initiallyOpen={isOpenAtFirst}
    />
  )
}

/**
 * While the synthesis is pending, an empty list is not yet a result, so a placeholder stands in
 * for the message that nothing was released.
 */
const NoFindings = ({ record }: { record: DocumentReview }) =>
  isReviewSynthesisPending(record) ? (
    <Skeleton shape="cards" count={3} label="Putting together the findings…" />
  ) : (
    <EmptyState
      title="No confirmed findings were released"
      text="This is not a clean-document certification. Review questions, checked scope, and evidence limitations in Summary."
    />
  )

/**
 * Memoized so that a new selection or scroll request doesn't draw the advisories again, as long as
 * the array itself stays the same.
 */
const CodeAdvisoriesSection = memo(({ advisories }: Pick<DocumentReview, 'advisories'>) => (
  <Section className="qv-finding-group" title="Code advisories — verify" count={advisories.length}>
    <small>
      Each potential concern declares whether it comes from a verified source, third-party web
      research, training knowledge, or a possibly relevant playbook. Advisories do not affect the
      finding count or risk badge.
    </small>
    {advisories.map((advisory) => (
      <AdvisoryCard key={advisory.advisory_uuid} advisory={advisory} />
    ))}
  </Section>
))
// The function inside `memo` is anonymous, so React's developer tools need this name.
CodeAdvisoriesSection.displayName = 'CodeAdvisoriesSection'
