import type { Loaded } from '../../../kit/data/index.ts'
import {
  Badge,
  ErrorNotices,
  PlainList,
  SecondarySections,
  Section,
  SelectField,
  StatisticCard,
  StatisticCards,
} from '../../../kit/ui/index.ts'
import { formatMoney } from '../../../lib/money.ts'
import { formatCount, formatCountWithNoun } from '../../../lib/text.ts'
import type { Company, WeeklySummary } from '../campaigns.ts'

interface WeeklyCampaignSummaryProps {
  weeklySummary: Loaded<WeeklySummary>
  clientId: number | null
  onClientChange: (clientId: number | null) => void
  companies: Loaded<Company[]>
}

/** Cost and results of the ads in the last 7 days, for all campaigns or those of one client. */
export function WeeklyCampaignSummary({
  weeklySummary,
  clientId,
  onClientChange,
  companies,
}: WeeklyCampaignSummaryProps) {
  const { data, isPreviousData } = weeklySummary
  const loadingErrorNotices = (
    <>
      <ErrorNotices loadState={weeklySummary} />
      <ErrorNotices loadState={companies} />
    </>
  )
  if (!data) return loadingErrorNotices
  const { totals, active_anomalies: alerts, by_company: clients } = data
  const hasResults = totals.campaigns_with_data > 0
  // If the selected client has no results, keep the menu, so that the user can select another one.
  // While a new selection is loading, `data` still belongs to the previous one.
  const shouldHideSummary = !hasResults && clientId === null && !isPreviousData
  if (shouldHideSummary) return loadingErrorNotices
  const showsClientList = clients.length > 1 && (clientId === null || isPreviousData)
  return (
    <>
      {loadingErrorNotices}
      <SecondarySections>
        <Section title="Last 7 days" isCollapsedOnPhone toolGroup="sales">
          <div className="qv-campaigns-week" aria-busy={isPreviousData}>
            <header>
              <strong>Last 7 days</strong>
              {alerts > 0 && (
                <Badge
                  tone="warning"
                  icon="warning"
                  title={formatCountWithNoun(alerts, 'active alert')}
                >
                  {alerts}
                </Badge>
              )}
              {Boolean(companies.data?.length) && (
                <SelectField
                  label="Client"
                  hideLabel
                  assistantFieldName="rollupCompanyFilter"
                  value={String(clientId ?? '')}
                  onChange={(company) => onClientChange(company ? Number(company) : null)}
                  options={[
                    { value: '', label: 'All clients' },
                    ...(companies.data ?? []).map(({ id, company_name }) => ({
                      value: String(id),
                      label: company_name,
                    })),
                  ]}
                />
              )}
            </header>
            {hasResults ? (
              <StatisticCards isCompact>
                <StatisticCard label="Spend" value={formatMoney(totals.spend)} />
                <StatisticCard label="Clicks" value={formatCount(totals.clicks)} />
                <StatisticCard label="Conv." value={formatCount(totals.conversions)} />
                <StatisticCard
                  label="Blended CPL"
                  value={totals.blended_cpl ? formatMoney(totals.blended_cpl) : '—'}
                />
              </StatisticCards>
            ) : (
              <p>No results reported for this client in the last 7 days.</p>
            )}
            {showsClientList && <SpendByClient clients={clients} />}
          </div>
        </Section>
      </SecondarySections>
    </>
  )
}

const MAX_CLIENTS = 6

const SpendByClient = ({ clients }: { clients: WeeklySummary['by_company'] }) => (
  <PlainList className="qv-campaigns-clients" aria-label="By Client">
    <li aria-hidden="true">By Client</li>
    {clients.slice(0, MAX_CLIENTS).map((client) => (
      <li key={client.company_id ?? 'none'}>
        <span>{client.company_name || 'Internal / No Client'}</span>{' '}
        <small>{client.campaign_count} camp</small> <b>{formatMoney(client.spend)}</b>
      </li>
    ))}
  </PlainList>
)
