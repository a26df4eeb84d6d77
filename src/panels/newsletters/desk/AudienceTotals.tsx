import { SecondarySections, Section, StatisticCard, StatisticCards } from '../../../kit/ui/index.ts'
import { formatCount } from '../../../lib/text.ts'
import type { Audience } from '../newsletters.ts'

/**
 * Shows how many contacts the selected audience of the newsletters has, and how many have
 * unsubscribed.
 */
export const AudienceTotals = ({ audience }: { audience: Audience }) => (
  <SecondarySections>
    <Section title="Audience totals" isCollapsedOnPhone toolGroup="pub">
      <StatisticCards isCompact aria-label="Audience totals">
        <StatisticCard label="Contacts" value={formatCount(audience.member_count)} />
        <StatisticCard label="Unsubscribed" value={formatCount(audience.unsubscribe_count)} />
        <StatisticCard label="Campaigns" value={formatCount(audience.campaign_count)} />
      </StatisticCards>
    </Section>
  </SecondarySections>
)
