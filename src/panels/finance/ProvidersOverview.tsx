import { Card, Cards, DetailList, HintText, Section } from '../../kit/ui/index.ts'
import type { FinanceItem } from './finance.ts'
import { financeProviderOverview } from './financeProviderOverview.ts'
import { formatCurrencyAmount, formatFinanceTime } from './format.ts'
import type { ProviderStatus } from './providers.ts'

interface ProvidersOverviewProps {
  /** The connected providers. */
  providers: ProviderStatus[]
  items: readonly FinanceItem[]
  timeZone: string
}

/** Shows the overdue invoices, failed payments and open receivables of each connected provider. */
export const ProvidersOverview = ({ providers, items, timeZone }: ProvidersOverviewProps) => (
  <Section
    title="Provider overview"
    count={providers.length}
    toolGroup="finance"
    hidesTitleFromAssistant
    className="qv-section-quiet"
  >
    <HintText>
      Counts and totals below come only from currently open Finance Desk items. Quorvin keeps
      different currencies separate.
    </HintText>
    <Cards>
      {providers.map(({ key, label }) => {
        const { lastObservedAt, ...sums } = financeProviderOverview(key, items)
        return (
          <Card
            key={key}
            title={label}
            note={
              lastObservedAt
                ? `Checked ${formatFinanceTime(lastObservedAt, timeZone)}`
                : 'No provider check recorded'
            }
          >
            <DetailList
              details={[
                ['Overdue invoices', sums.overdueInvoices],
                ['Failed payments', sums.failedPayments],
                [
                  'Receivables in open items',
                  sums.receivables.map(formatCurrencyAmount).join(' · ') ||
                    'No verified total in current items',
                ],
              ]}
            />
          </Card>
        )
      })}
    </Cards>
  </Section>
)
