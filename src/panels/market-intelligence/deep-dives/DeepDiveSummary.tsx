/*
 * Condenses a deep dive into a line of facts plus badges for technologies and keyword rankings,
 * and leaves opening the full report to the parent through `onOpen`. The ranking badges are a
 * separate component because the full card shows them too.
 */
import { Badge, Button } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import type { DeepDive } from '../records.ts'
import { getGoogleAdPresenceText } from './deepDives.ts'

interface DeepDiveSummaryProps {
  deepDive: DeepDive
  onOpen: () => void
}

/**
 * Summarizes a deep dive (detailed research on a business) in one line, with a button that opens
 * it.
 */
export function DeepDiveSummary({ deepDive, onOpen }: DeepDiveSummaryProps) {
  const { top_keywords: rankings, site_technologies: technologies } = deepDive
  const { article_sample_count: articles } = deepDive.content_analysis
  // Facts that don't apply become falsy values, which are filtered out before joining. Zero is
  // treated differently by fact: 0 indexed pages or 0 rankings are left out, but 0 sampled
  // articles are still reported, because only the type is checked.
  const facts = [
    deepDive.indexed_pages && formatCountWithNoun(deepDive.indexed_pages, 'indexed page'),
    typeof articles === 'number' && `${formatCountWithNoun(articles, 'on-site article')} found`,
    rankings.length > 0 && `${formatCountWithNoun(rankings.length, 'keyword')} ranking`,
    getGoogleAdPresenceText(deepDive, 'sampled searches'),
  ]
  return (
    <section className="qv-market-dive">
      <h4>Deep Dive</h4>
      <p>{facts.filter(Boolean).join(' · ')}</p>
      <div className="qv-market-tags">
        {technologies.map((name) => (
          <Badge key={name}>{name}</Badge>
        ))}
        <Rankings rankings={rankings} />
      </div>
      <Button tone="quiet" size="small" onClick={onOpen}>
        View full deep dive report →
      </Button>
    </section>
  )
}

/**
 * The key includes the position, so a keyword that ranks at both 3 and 8 gets two distinct badges.
 */
export const Rankings = ({ rankings }: { rankings: DeepDive['top_keywords'] }) =>
  rankings.map(({ keyword, position }) => (
    <Badge key={`${keyword} ${position}`} tone="info">
      “{keyword}” #{position}
    </Badge>
  ))
