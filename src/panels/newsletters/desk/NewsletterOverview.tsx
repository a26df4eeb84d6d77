/*
 * Gives a summary of the newsletter data and ways to continue from there. Key figures are read
 * from the summary and from the lengths of the provider lists. Below them, buttons either prefill
 * a chat request or switch to another view through `onShowView`. The end of the page shows a few
 * drafts, or a report if there are no drafts, or nothing if both are missing.
 */
import {
  Button,
  HintText,
  SecondarySections,
  Section,
  StatisticCard,
  StatisticCards,
  Toolbar,
  useIsPhone,
} from '../../../kit/ui/index.ts'
import { formatCount } from '../../../lib/text.ts'
import { getWorkAccessButtonProps, type NewsletterViewProps } from './viewProps.ts'
import { NewsletterCards } from './NewsletterCards.tsx'
import { CampaignReportCards } from './CampaignReportCards.tsx'

/**
 * Shown in one of two places: as the section's hint on larger screens, and as text inside the
 * section on phones.
 */
const WORKBENCH =
  'Use the panel to see Mailchimp objects. Use chat when Quorvin needs to reason, draft, or review.'

/** Shows key figures of the newsletters, the latest drafts and suggested next steps. */
export function NewsletterOverview({
  newsletterData,
  audience,
  canWork,
  prefillChatInput,
  onShowView,
}: NewsletterViewProps) {
  // "Programs" and "Needs attention" come from `summary` instead of being counted from the program
  // list. They can differ from the programs visible for an audience, because the audience filter
  // keeps `summary.active` as it was.
  const { summary, provider } = newsletterData
  // Limits only the cards. With 5 drafts, the figure above still says 5 while 2 cards are shown.
  const drafts = provider.draft_campaigns.slice(0, 2)
  const isPhone = useIsPhone()
  // Worded from the user's side because it's inserted into a request that the user sends: "Draft a
  // newsletter for my selected Mailchimp audience."
  const audienceName = audience?.name ?? 'my selected Mailchimp audience'
  return (
    <>
      <SecondarySections>
        <Section title="Newsletter overview" isCollapsedOnPhone toolGroup="pub">
          <StatisticCards isCompact aria-label="Newsletter overview">
            <StatisticCard label="Programs" value={formatCount(summary.active)} />
            <StatisticCard
              label="Needs attention"
              tone={summary.needs_attention > 0 ? 'warning' : undefined}
              value={formatCount(summary.needs_attention)}
            />
            <StatisticCard label="Drafts" value={formatCount(provider.draft_campaigns.length)} />
            <StatisticCard
              label="Scheduled"
              value={formatCount(provider.scheduled_campaigns.length)}
            />
            <StatisticCard label="Reports" value={formatCount(provider.reports.length)} />
          </StatisticCards>
        </Section>
      </SecondarySections>
      <Section
        title="Newsletter workbench"
        hint={!isPhone && WORKBENCH}
        toolGroup="pub"
        collapsible="phone"
        initiallyOpen
      >
        {isPhone && <HintText>{WORKBENCH}</HintText>}
        <Toolbar>
          <Button
            tone="primary"
            icon="edit"
            {...getWorkAccessButtonProps(canWork)}
            onClick={() =>
              prefillChatInput(
                `Draft a newsletter for ${audienceName}. Ask me for the goal, subject direction, and content sources before creating a provider draft.`,
              )
            }
          >
            Draft newsletter
          </Button>
          <Button onClick={() => onShowView('drafts')}>Review drafts</Button>
          <Button onClick={() => onShowView('reports')}>Review performance</Button>
        </Toolbar>
      </Section>
      {drafts.length > 0 ? (
        <NewsletterCards
          label="Drafts"
          newsletters={drafts}
          areDrafts
          prefillChatInput={prefillChatInput}
          canWork={canWork}
        />
      ) : (
        provider.reports.length > 0 && (
          <CampaignReportCards
            reports={provider.reports.slice(0, 1)}
            prefillChatInput={prefillChatInput}
          />
        )
      )}
    </>
  )
}
