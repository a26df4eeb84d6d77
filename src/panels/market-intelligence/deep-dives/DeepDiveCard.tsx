/*
 * Renders one deep dive as a card: key facts and statistics first, then a section for each kind of
 * finding, then the written analysis. The sections are built as a list of title, condition and
 * content, so those without findings can be dropped before anything is rendered for them. The data
 * comes in through props, except for the name of the research company, which is read from the
 * shared market state. The parent decides whether the card scrolls itself into view.
 */
import { useEffect, useRef, type ReactNode } from 'react'
import {
  Badge,
  expandAncestorsAndScroll,
  lazyComponent,
  Section,
  StatisticCard,
  StatisticCards,
  MarkdownSource,
} from '../../../kit/ui/index.ts'
import { formatCount, titleCaseKey } from '../../../lib/text.ts'
import { formatCityStateZip } from '../businesses.ts'
import type { DeepDive } from '../records.ts'
import { Rating } from '../results/Rating.tsx'
import { WebLink } from '../results/WebLink.tsx'
import { getResearchCompanyName } from '../state.ts'
import { useMarketState } from '../useMarket.ts'
import { getGoogleAdPresenceText, formatIndexedPageCount } from './deepDives.ts'
import { Rankings } from './DeepDiveSummary.tsx'

/**
 * Imported dynamically, because the analysis text is only needed for deep dives with a
 * `raw_report`.
 */
const AnalysisText = lazyComponent(() => import('./AnalysisText.tsx'), MarkdownSource)

/**
 * Limits the mentions listed, not those counted. With 8 mentions, the title says 8 and the first 5
 * are listed.
 */
const MENTIONS_SHOWN = 5

interface DeepDiveCardProps {
  deepDive: DeepDive
  isPhone: boolean
  /**
   * Whether to scroll to this deep dive, because the user has clicked the link to it at its
   * business.
   */
  shouldScrollIntoView: boolean
}

/** Shows the result of a deep dive, which is detailed research on one business. */
export function DeepDiveCard({ deepDive, isPhone, shouldScrollIntoView }: DeepDiveCardProps) {
  const card = useRef<HTMLElement>(null)
  // Runs after the card is in the document, so the ref is set. As it depends only on the flag,
  // rendering again with new data doesn't scroll the user back to this card.
  useEffect(() => {
    if (shouldScrollIntoView) expandAncestorsAndScroll(card.current)
  }, [shouldScrollIntoView])
  const companyName = useMarketState(getResearchCompanyName)
  const { name, city, state, website, google_rating, raw_report, research_focus } = deepDive
  const { top_keywords: rankings, ad_keywords: ads, site_technologies: technologies } = deepDive
  const { media_mentions: mentions, content_analysis: contentAnalysis } = deepDive
  const networks = Object.entries(deepDive.social_activity)
  // Compares with `undefined` rather than testing for a truthy value, because a sample that found
  // 0 articles is still a sample. The label and the value of the third statistic must agree on
  // this.
  const isSampled = contentAnalysis.article_sample_count !== undefined
  // The order here is the order on screen. Titles also serve as React keys below, so they must
  // differ from each other. A mention's key combines address and title, which keeps two mentions
  // of the same page apart if their titles differ.
  const blocks: { title: string; hasContent: boolean; content: ReactNode }[] = [
    {
      title: 'Sampled keyword rankings',
      hasContent: rankings.length > 0,
      content: <Rankings rankings={rankings} />,
    },
    {
      title: 'Google Ads Keywords',
      hasContent: ads.length > 0,
      content: ads.map(({ keyword }) => <Badge key={keyword}>“{keyword}”</Badge>),
    },
    {
      title: 'Technology',
      hasContent: technologies.length > 0,
      content: technologies.map((technology) => <Badge key={technology}>{technology}</Badge>),
    },
    {
      title: `Matching search mentions (${mentions.length})`,
      hasContent: mentions.length > 0,
      content: mentions.slice(0, MENTIONS_SHOWN).map(({ url, title, source }) => (
        <span key={`${url} ${title}`} className="qv-market-mention">
          <WebLink to={url}>{title || url}</WebLink>
          {source && <small>{source}</small>}
        </span>
      )),
    },
    {
      title: 'Social Presence',
      hasContent: networks.length > 0,
      content: networks.map(([network, facts]) => (
        <span key={network}>
          {titleCaseKey(network)}
          {facts.followers !== undefined && `: ${formatCount(facts.followers)}`}
          {facts.rating !== undefined && ` (${facts.rating} of 5)`}
        </span>
      )),
    },
  ]
  return (
    <article ref={card} className="qv-market-dive-card" aria-label={name || 'Deep dive'}>
      <header>
        <h4>{name}</h4>
        <Rating value={google_rating} />
        <Badge tone={deepDive.google_ads_active ? 'warning' : 'neutral'}>
          {getGoogleAdPresenceText(deepDive, 'sample')}
        </Badge>
      </header>
      <p className="qv-market-links">
        {formatCityStateZip({ city, state })}
        {website && <WebLink to={website}>{website.replace(/^https?:\/\/(www\.)?/i, '')}</WebLink>}
      </p>
      <StatisticCards>
        <StatisticCard label="Estimated indexed pages" value={formatIndexedPageCount(deepDive)} />
        <StatisticCard label="Sampled keyword rankings" value={rankings.length} />
        <StatisticCard
          label={isSampled ? 'On-site articles found' : 'Historical search estimate'}
          value={contentAnalysis.article_sample_count ?? contentAnalysis.blog_post_count ?? '—'}
        />
      </StatisticCards>
      {blocks
        .filter(({ hasContent }) => hasContent)
        .map(({ title, content }) => (
          <Section
            key={title}
            title={title}
            isCollapsedOnPhone
            hidesTitleFromAssistant
            className="qv-phone-disclosure"
          >
            <div className="qv-market-block">
              {/* `Section` only shows the title on phones. */}
              {!isPhone && <h5>{title}</h5>}
              <div className="qv-market-tags">{content}</div>
            </div>
          </Section>
        ))}
      {raw_report && (
        <Section
          title={`Research analysis · ${companyName}${research_focus ? ` · ${research_focus}` : ''}`}
          icon="search"
          mountOnOpen
        >
          <AnalysisText text={raw_report} />
        </Section>
      )}
      <small>SerpAPI credits used: {deepDive.serpapi_credits_used}</small>
    </article>
  )
}
