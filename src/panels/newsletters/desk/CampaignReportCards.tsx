import { useIncrementallyRenderedList } from '../../../kit/data/index.ts'
import {
  Button,
  Card,
  Cards,
  LoadMoreAtListEnd,
  StatisticCard,
  StatisticCards,
} from '../../../kit/ui/index.ts'
import { formatCount } from '../../../lib/text.ts'
import { formatProgramDateTime, ProgramStatusBadge } from '../../../publishing/index.ts'
import { formatPercentOrDash, type Report } from '../newsletters.ts'
import type { NewsletterViewProps } from './viewProps.ts'

interface ReportCardsProps extends Pick<NewsletterViewProps, 'prefillChatInput'> {
  reports: readonly Report[]
}

export function CampaignReportCards({ reports, prefillChatInput }: ReportCardsProps) {
  const renderedReports = useIncrementallyRenderedList(reports, 'reports')
  return (
    <>
      <Cards size="wide" aria-label="Reports">
        {renderedReports.items.map((report) => (
          <Card
            key={report.id}
            title={report.campaign_title || 'Untitled campaign'}
            endContent={<ProgramStatusBadge status="sent" />}
            note={`${report.list_name || 'Mailchimp audience'} · Sent ${formatProgramDateTime(report.send_time)}`}
            actions={
              <Button
                size="small"
                tone="quiet"
                icon="sparkles"
                onClick={() =>
                  prefillChatInput(
                    `Analyze the Mailchimp report for campaign ${report.id} (${report.campaign_title}). Tell me what worked, what underperformed, and what to change next time.`,
                  )
                }
              >
                Ask Quorvin to analyze
              </Button>
            }
          >
            <StatisticCards isCompact>
              <StatisticCard label="Open" value={formatPercentOrDash(report.open_rate)} />
              <StatisticCard label="Click" value={formatPercentOrDash(report.click_rate)} />
              <StatisticCard label="Sent" value={formatCount(report.emails_sent)} />
              <StatisticCard label="Unsubs" value={formatCount(report.unsubscribed)} />
            </StatisticCards>
          </Card>
        ))}
      </Cards>
      <LoadMoreAtListEnd list={renderedReports} />
    </>
  )
}
