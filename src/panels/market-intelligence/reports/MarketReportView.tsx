import { ChevronDown } from 'lucide-react'
import type { ReactNode } from 'react'
import { renderIcon, type IconName } from '../../../kit/icons/index.ts'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import {
  Button,
  DetailList,
  ProgressBar,
  Section,
  ServiceDownload,
  useIsPhone,
} from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import { path, resolveAssetUrl } from '../../../lib/urls.ts'
import { Rating } from '../results/Rating.tsx'
import { useMarketState, useMarket } from '../useMarket.ts'
import { BarChart, DonutChart } from './charts.tsx'
import type { Census, MarketReport } from './report.ts'
import {
  getAgeDistribution,
  getHomesByDecadeBuilt,
  getCensusFigures,
  getEthnicityDistribution,
  getNearbyBusinessesTitle,
  splitReportIntoSections,
  getSpendingFigures,
} from './sections.ts'

const MAX_NEARBY = 8

/** Displays a market report about a place. */
export function MarketReportView({ report }: { report: MarketReport }) {
  const market = useMarket()
  const { target, report_id, map_url, walkability_score: walk, census, summary } = report
  const { competitors, competitor_count } = report
  const spending = getSpendingFigures(report)
  const businessCounts = Object.entries(report.complementary_businesses)
  const map = resolveAssetUrl(map_url)
  return (
    <article className="qv-market-report" aria-label="Market report">
      <header>
        <p>
          Report for <b>{target}</b>
          {report_id && ` · Saved #${report_id}`}
        </p>
        {report_id && (
          <ServiceDownload size="small" href={path`/api/mi/location-reports/${report_id}/pdf`}>
            PDF
          </ServiceDownload>
        )}
        <Button size="small" icon="add" onClick={market.startNewReport}>
          New Report
        </Button>
      </header>
      {map && <img className="qv-market-report-map" src={map} alt="Location map" />}
      {walk && (
        <section className="qv-market-walk">
          <strong>{walk.score}</strong>
          <div>
            <b>Walkability: {walk.label}</b>
            <p>{walk.factors.join(' · ')}</p>
            <ProgressBar label="Walkability" value={walk.score} />
          </div>
        </section>
      )}
      {census && <DemographicsSection census={census} />}
      {spending.length > 0 && (
        <MarketReportBlock icon="money" title="Spending Power">
          <DetailList details={spending} className="qv-market-figures" />
        </MarketReportBlock>
      )}
      {competitor_count > 0 && (
        <section className="qv-market-block">
          <h4>{getNearbyBusinessesTitle(report)}</h4>
          <ul className="qv-market-nearby-list">
            {competitors
              .slice(0, MAX_NEARBY)
              .map(({ name, google_rating, google_reviews }, index) => (
                <li key={`${name} ${index}`}>
                  {name}
                  <Rating value={google_rating} note={`(${google_reviews})`} />
                </li>
              ))}
          </ul>
          {competitor_count > MAX_NEARBY && <small>+{competitor_count - MAX_NEARBY} more</small>}
        </section>
      )}
      {businessCounts.length > 0 && (
        <MarketReportBlock icon="building" title="Neighborhood">
          <DetailList
            details={businessCounts.map(([key, facts]) => [titleCaseKey(key), facts.count])}
            className="qv-market-figures"
          />
        </MarketReportBlock>
      )}
      {summary && (
        <MarketReportBlock icon="bulb" title="AI Market Viability Report">
          <ReportSummary summary={summary} />
        </MarketReportBlock>
      )}
    </article>
  )
}

function DemographicsSection({ census }: { census: Census }) {
  return (
    <MarketReportBlock
      icon="chart"
      title="Demographics"
      heading={`Demographics${census.zip ? ` — ZIP ${census.zip}` : ''}`}
    >
      <DetailList details={getCensusFigures(census)} className="qv-market-figures" />
      <div className="qv-market-charts">
        <BarChart title="Age Distribution (%)" shares={getAgeDistribution(census)} />
        <DonutChart title="Ethnicity (%)" shares={getEthnicityDistribution(census)} />
        <BarChart title="Housing Built By Decade (%)" shares={getHomesByDecadeBuilt(census)} />
      </div>
    </MarketReportBlock>
  )
}

interface ReportBlockProps {
  icon: IconName
  /** Title of the collapsible section on phones. */
  title: string
  /** Heading of the content. Defaults to the title, which phones don't repeat. */
  heading?: string
  children: ReactNode
}

/** A titled part of a market report. On phones, it's a collapsible section. */
function MarketReportBlock({ icon, title, heading = title, children }: ReportBlockProps) {
  const isPhone = useIsPhone()
  // On phones, the collapsible section already shows the title.
  const hasHeading = !isPhone || heading !== title
  return (
    <Section
      title={title}
      isCollapsedOnPhone
      hidesTitleFromAssistant
      className="qv-phone-disclosure"
    >
      <section className="qv-market-block">
        {hasHeading && (
          <h4>
            {renderIcon(icon)}
            {heading}
          </h4>
        )}
        {children}
      </section>
    </Section>
  )
}

/** The text of a market report, in collapsible sections. The first section is always expanded. */
function ReportSummary({ summary }: { summary: string }) {
  const market = useMarket()
  const openSections = useMarketState(({ reports }) => reports.openSections)
  const sections = splitReportIntoSections(summary)
  if (sections.length === 0) return <p className="qv-market-text">{summary}</p>
  return sections.map(({ key, heading, text }, index) => {
    const isOpen = index === 0 || openSections.has(key)
    return (
      <section key={key} className="qv-market-written">
        <h5>
          {index === 0 ? (
            heading
          ) : (
            <Button
              tone="quiet"
              size="small"
              aria-expanded={isOpen}
              onClick={() => market.toggleSection(key)}
            >
              {heading}
              <ChevronDown size={16} aria-hidden="true" />
            </Button>
          )}
        </h5>
        <AnimatedCollapse open={isOpen && text !== ''}>
          <p className="qv-market-text">{text}</p>
        </AnimatedCollapse>
      </section>
    )
  })
}
