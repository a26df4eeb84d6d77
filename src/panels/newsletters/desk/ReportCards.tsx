/*
 * Renders campaign reports as cards with open and click rates, the number sent and the
 * unsubscribes. The array goes through a growing list hook, whose result supplies both the cards
 * and the list end. The button on a card passes an analysis request to `ask`, with the report's ID
 * as the campaign ID.
 */
import { useGrowingList } from '../../../kit/data/index.ts'
import { Button, Card, Cards, ListEnd, Stat, Stats } from '../../../kit/ui/index.ts'
import { formatCount } from '../../../lib/text.ts'
import { formatProgramTime, ProgramStatusBadge } from '../../../publishing/index.ts'
import { formatRate, type Report } from '../newsletters.ts'
import type { DeskProps } from './desk.ts'

interface ReportCardsProps extends Pick<DeskProps, 'ask'> {
  reports: readonly Report[]
}

export function ReportCards({ reports, ask }: ReportCardsProps) {
  // Cards must be drawn from `growing.items`, because `ListEnd` works with the same object.
  const growing = useGrowingList(reports, 'reports')
  // The badge is fixed to "sent" and isn't read from the report. An empty title or list name is
  // replaced by a general text, so the card keeps its heading and note.
  return (
    <>
      <Cards size="wide" aria-label="Reports">
        {growing.items.map((report) => (
          <Card
            key={report.id}
            title={report.campaign_title || 'Untitled campaign'}
            endContent={<ProgramStatusBadge status="sent" />}
            note={`${report.list_name || 'Mailchimp audience'} · Sent ${formatProgramTime(report.send_time)}`}
            actions={
              <Button
                size="small"
                tone="quiet"
                icon="sparkles"
                onClick={() =>
                  ask(
                    `Analyze the Mailchimp report for campaign ${report.id} (${report.campaign_title}). Tell me what worked, what underperformed, and what to change next time.`,
                  )
                }
              >
                Ask Quorvin to analyze
              </Button>
            }
          >
            <Stats>
              <Stat label="Open" value={formatRate(report.open_rate)} />
              <Stat label="Click" value={formatRate(report.click_rate)} />
              <Stat label="Sent" value={formatCount(report.emails_sent)} />
              <Stat label="Unsubs" value={formatCount(report.unsubscribed)} />
            </Stats>
          </Card>
        ))}
      </Cards>
      <ListEnd list={growing} />
    </>
  )
}
