/*
 * Shows the reports in the newsletter data as cards, or an explanation if there are none. Loading
 * and audience filtering have already happened by then, so an empty list can also mean that only
 * other audiences have reports.
 */
import { EmptyState } from '../../../kit/ui/index.ts'
import type { NewsletterViewProps } from './viewProps.ts'
import { CampaignReportCards } from './CampaignReportCards.tsx'
import { ViewHeading } from './ViewHeading.tsx'

export const Reports = ({ newsletterData, prefillChatInput }: NewsletterViewProps) => (
  <>
    <ViewHeading title="Reports" about="Recent sent-campaign performance from Mailchimp." />
    {newsletterData.provider.reports.length > 0 ? (
      <CampaignReportCards
        reports={newsletterData.provider.reports}
        prefillChatInput={prefillChatInput}
      />
    ) : (
      <EmptyState
        icon="chart"
        title="No reports returned"
        text="Sent-campaign reports will appear here after Mailchimp returns performance data."
      />
    )}
  </>
)
