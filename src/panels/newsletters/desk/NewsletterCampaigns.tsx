/*
 * Renders the campaigns view from the provider part of the newsletter data, which arrives already
 * narrowed to the selected audience. Scheduled campaigns come first and are left out when there
 * are none; the other campaigns follow, or an empty state takes their place.
 */
import { EmptyState } from '../../../kit/ui/index.ts'
import type { NewsletterViewProps } from './viewProps.ts'
import { NewsletterCards } from './NewsletterCards.tsx'
import { ViewHeading } from './ViewHeading.tsx'

export function NewsletterCampaigns({
  newsletterData,
  prefillChatInput,
  canWork,
}: NewsletterViewProps) {
  // The two lists are checked separately. With 2 scheduled and 0 other campaigns, the user sees
  // the "Scheduled" cards followed by the empty state, without a "Recent" label.
  const { campaigns, scheduled_campaigns: scheduled } = newsletterData.provider
  return (
    <>
      <ViewHeading
        title="Campaigns"
        about="Recent Mailchimp campaigns across draft, scheduled, and sent states."
      />
      {scheduled.length > 0 && (
        <>
          <h4 className="qv-newsletters-label">Scheduled</h4>
          <NewsletterCards
            label="Scheduled"
            newsletters={scheduled}
            prefillChatInput={prefillChatInput}
            canWork={canWork}
          />
          {campaigns.length > 0 && <h4 className="qv-newsletters-label">Recent</h4>}
        </>
      )}
      {campaigns.length > 0 ? (
        <NewsletterCards
          label="Campaigns"
          newsletters={campaigns}
          prefillChatInput={prefillChatInput}
          canWork={canWork}
        />
      ) : (
        <EmptyState
          icon="mail"
          title="No campaigns returned"
          text="Mailchimp did not return recent campaigns for this audience."
        />
      )}
    </>
  )
}
