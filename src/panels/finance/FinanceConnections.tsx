import type { Loaded } from '../../kit/data/index.ts'
import { Badge, Button, Card, Cards, ErrorNotices, Section } from '../../kit/ui/index.ts'
import { FINANCE_PROVIDER_PROMPTS } from './prompts.ts'
import { PROVIDER_TONES, type ProviderStatus, type SettingsStatus } from './providers.ts'

interface ConnectionsProps {
  /** Only used to show errors. `providers` contains its data. */
  loadState: Loaded<SettingsStatus>
  /** Connection statuses of the finance providers. Undefined until they have loaded. */
  providers: ProviderStatus[] | undefined
  onAsk: (text: string) => void
  onSectionToggle: (isShown: boolean) => void
  onOpenIntegrations: () => void
}

/** Shows the connected finance providers, with example questions about them. */
export function FinanceConnections(props: ConnectionsProps) {
  const { loadState, providers, onAsk, onSectionToggle, onOpenIntegrations } = props
  if (!providers) return <ErrorNotices loadState={loadState} />
  const connectedProviders = providers.filter((provider) => provider.state === 'connected')
  // Providers that are "coming soon" can't be connected yet.
  const connectableProviders = providers.filter((provider) => provider.state === 'disconnected')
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
      hidesTitleFromAssistant
      className="qv-section-quiet"
      onOpen={() => onSectionToggle(true)}
      onClose={() => onSectionToggle(false)}
    >
      <ErrorNotices loadState={loadState} />
      <Cards>
        {providers.map((provider) => (
          <Card
            key={provider.key}
            title={provider.label}
            endContent={
              <Badge tone={PROVIDER_TONES[provider.state]}>
                {provider.statusLabel.toUpperCase()}
              </Badge>
            }
          >
            {provider.state === 'connected' && (
              <Section title="What can I ask?" hidesTitleFromAssistant className="qv-section-quiet">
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
      {connectedProviders.length > 0 ? (
        connectableProviders.length > 0 && connectProvidersButton
      ) : (
        <div className="qv-finance-remedy qv-shape-container">
          <strong>No finance provider is connected yet.</strong>
          <p>
            Connect{' '}
            {connectableProviders.map(({ label }) => label).join(', ') || 'a finance provider'} in
            Integrations, then return here to refresh provider facts.
          </p>
          {connectProvidersButton}
        </div>
      )}
    </Section>
  )
}
