import type { Loaded } from '../../kit/data/index.ts'
import {
  Badge,
  Button,
  Card,
  Cards,
  DetailList,
  ErrorNotices,
  HintText,
  Section,
} from '../../kit/ui/index.ts'
import { FINANCE_PROVIDER_PROMPTS } from './prompts.ts'
import { financeProviderOverview } from './financeProviderOverview.ts'
import { PROVIDER_TONES, type ProviderStatus, type SettingsStatus } from './providers.ts'
import { formatFinanceTime, formatCurrencyAmount } from './details.ts'
import type { FinanceItem } from './finance.ts'

interface ConnectionsProps {
  integrationStatuses: Loaded<SettingsStatus>
  /** Connection statuses of the finance providers. Undefined until they have loaded. */
  providers: ProviderStatus[] | undefined
  onAsk: (text: string) => void
  onToggle: (isShown: boolean) => void
  onOpenIntegrations: () => void
}

/** Shows the connected finance providers, with example questions about them. */
export function FinanceConnections(props: ConnectionsProps) {
  const { integrationStatuses, providers, onAsk, onToggle, onOpenIntegrations } = props
  if (!providers) return <ErrorNotices load={integrationStatuses} />
  const connectedProviders = providers.filter((provider) => provider.state === 'connected')
  const availableProviders = providers.filter((provider) => provider.state === 'disconnected')
  const connectedNames = connectedProviders.map(({ label }) => label).join(', ')
  const connectProvidersButton = (
    <Button size="small" onClick={onOpenIntegrations}>
      Connect finance providers
    </Button>
  )
  return (
    <Section
      title="Finance connections"
      hint={connectedNames ? `${connectedNames} connected` : 'No finance providers connected'}
      initiallyOpen={connectedProviders.length === 0}
      isTitleForAssistant={false}
      className="qv-section-quiet"
      onOpen={() => onToggle(true)}
      onClose={() => onToggle(false)}
    >
      <ErrorNotices load={integrationStatuses} />
      <Cards>
        {providers.map((provider) => (
          <Card
            key={provider.key}
            title={provider.label}
            endContent={
              <Badge tone={PROVIDER_TONES[provider.state]}>{provider.status.toUpperCase()}</Badge>
            }
          >
            {provider.state === 'connected' && (
              <Section
                title="What can I ask?"
                isTitleForAssistant={false}
                className="qv-section-quiet"
              >
                {FINANCE_PROVIDER_PROMPTS[provider.key]?.map((question) => (
                  <Button
                    key={question}
                    size="small"
                    tone="quiet"
                    className="qv-finance-question"
                    onClick={() => onAsk(question)}
                  >
                    {question}
                  </Button>
                ))}
              </Section>
            )}
          </Card>
        ))}
      </Cards>
      {connectedProviders.length > 0 && availableProviders.length > 0 && connectProvidersButton}
      {connectedProviders.length === 0 && (
        <div className="qv-finance-remedy qv-shape-container">
          <strong>No finance provider is connected yet.</strong>
          <p>
            Connect{' '}
            {availableProviders.map(({ label }) => label).join(', ') || 'a finance provider'} in
            Integrations, then return here to refresh provider facts.
          </p>
          {connectProvidersButton}
        </div>
      )}
    </Section>
  )
}

interface OverviewProps {
  providers: ProviderStatus[]
  items: readonly FinanceItem[]
  timeZone: string
}

/** Shows the overdue invoices, failed payments and open receivables of each connected provider. */
export const ProvidersOverview = ({ providers, items, timeZone }: OverviewProps) => (
  <Section
    title="Provider overview"
    count={providers.length}
    family="finance"
    isTitleForAssistant={false}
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
