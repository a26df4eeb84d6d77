/*
 * Draws the card of one external service: icon, name, status badge, buttons, access notes,
 * capabilities and, for finance services, connection details and settings. `IntegrationCard`
 * derives its flags from the integration record and the user's permissions, then passes the record
 * down to small components that each decide whether they have something to show. It keeps no state
 * of its own; test results, permissions and save functions come from `integrationsState`.
 */
import { Badge, Card, DetailList, Notice, Section } from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import { getAssistantLimitations, getAssistantCapabilities } from '../capabilities.ts'
import {
  isIntegrationConnected,
  isFinanceService,
  canManage,
  type Integration,
} from '../catalogue.ts'
import { ServiceIcon } from '../ServiceIcon.tsx'
import type { AddViewProps } from './AddIntegrationsView.tsx'
import { IntegrationCardActions } from './IntegrationCardActions.tsx'
import { ExpenseImportSettings } from './ExpenseImportSettings.tsx'
import { FinanceConnectionDetails } from './FinanceConnectionDetails.tsx'
import {
  ACCESS_MODE_DESCRIPTIONS,
  isComingSoon,
  mustRequestAccess,
  getConnectionStatusBadge,
} from './state.ts'
import { FinanceWriteAccessSettings } from './FinanceWriteAccessSettings.tsx'

/**
 * The props are picked from `AddViewProps`, so their types follow the view that owns the dialogs
 * and the inbox link. The card itself only hands the two callbacks on to its buttons.
 */
export interface IntegrationCardProps extends Pick<
  AddViewProps,
  'integrationsState' | 'onOpenDialog' | 'onOpenInbox'
> {
  integration: Integration
}

/** A service with its status, its capabilities and the buttons to connect it. */
export function IntegrationCard(props: IntegrationCardProps) {
  const { integration, integrationsState, onOpenDialog, onOpenInbox } = props
  const { key, connection_status: status, access_required_copy: accessNote } = integration
  const { label, tone } = getConnectionStatusBadge(integration)
  // Both `connected` and `active` count as connected, so `data-state` merges them into
  // `connected`. `coming_soon` becomes `coming`, and another status such as `error` appears there
  // unchanged.
  const hasConnection = isIntegrationConnected(integration)
  // All three conditions must hold before the settings appear: a working connection, a finance
  // service and the finance permission. The flag also sets `data-wide`; `|| undefined` leaves that
  // attribute out, because React would write a `false` value as the text "false".
  const hasFinanceControls =
    hasConnection && isFinanceService(integration) && integrationsState.permissions.canManageFinance
  // Only a failed test leads to a notice at the end of the card. It is skipped if its text equals
  // `connection_error`, so that this notice doesn't repeat a message the record already contains.
  const testResult = integrationsState.connectionTests.getResult(integration)
  const { name, description } = getIntegrationNameAndDescription(integration)
  return (
    <Card
      className="qv-integration-card"
      data-qv-record={`integration ${key}`}
      data-state={hasConnection ? 'connected' : isComingSoon(integration) ? 'coming' : status}
      data-wide={hasFinanceControls || undefined}
      startContent={<ServiceIcon integration={integration} />}
      title={name}
      endContent={
        <Badge pill tone={tone}>
          {label}
        </Badge>
      }
      note={description}
      actions={
        <IntegrationCardActions
          integration={integration}
          integrationsState={integrationsState}
          onOpenDialog={onOpenDialog}
          onOpenInbox={onOpenInbox}
          canConnectDirectly={!isComingSoon(integration) && !mustRequestAccess(integration)}
          canManage={canManage(integration, integrationsState.permissions)}
        />
      }
    >
      <IntegrationAccessDetails integration={integration} />
      {accessNote && (
        <Notice>
          <strong>Access required before connection</strong>
          <p>{accessNote}</p>
        </Notice>
      )}
      <AssistantCapabilities integration={integration} />
      {hasConnection && integration.connected_account && (
        <p className="qv-integration-account">{integration.connected_account}</p>
      )}
      <FinanceConnectionDetails integration={integration} integrationsState={integrationsState} />
      {hasFinanceControls && (
        <div className="qv-finance-controls">
          <FinanceWriteAccessSettings
            integration={integration}
            saveChange={integrationsState.changeFinanceSettings}
          />
          <ExpenseImportSettings
            integration={integration}
            saveChange={integrationsState.changeFinanceSettings}
          />
        </div>
      )}
      {testResult && !testResult.isOk && testResult.text !== integration.connection_error && (
        <Notice tone="error">{testResult.text}</Notice>
      )}
    </Card>
  )
}

/**
 * Returns the name and description of an external service. Until Gmail is connected, a special
 * description tells the user that an app password is required.
 */
function getIntegrationNameAndDescription({
  key,
  name,
  description,
  connection_status: status,
}: Integration) {
  // A missing status counts as new, just like `disconnected` and `not_configured`. A Gmail
  // connection with the status `error` isn't new, so it keeps the name and description from the
  // catalog.
  const isNew = !status || status === 'disconnected' || status === 'not_configured'
  if (key === 'gmail' && isNew)
    return {
      name: 'Gmail / Google Workspace',
      description: 'Connect your inbox using a Google app password.',
    }
  // Both values come from the integration as listed, where an empty name has already been replaced
  // by one made from the key.
  return { name, description }
}

/**
 * The sentence and the details depend on different conditions. A mode without an entry in
 * `ACCESS_MODE_DESCRIPTIONS` gets no sentence but still appears under the technical details, and a
 * transport alone is enough to show that section.
 */
function IntegrationAccessDetails({ integration }: { integration: Integration }) {
  const { planned_transport: transport, quorvin_access_mode: mode } = integration
  return (
    <>
      {mode && ACCESS_MODE_DESCRIPTIONS[mode] && <p>{ACCESS_MODE_DESCRIPTIONS[mode]}</p>}
      {(transport || mode) && (
        <Section
          title="Security and technical details"
          className="qv-section-quiet"
          hidesTitleFromAssistant
        >
          <DetailList
            details={[
              ['Connection', transport && titleCaseKey(transport)],
              ['Access mode', mode && titleCaseKey(mode)],
            ]}
          />
        </Section>
      )}
    </>
  )
}

function AssistantCapabilities({ integration }: { integration: Integration }) {
  // At most three limitations and five capabilities fit on a card. The built-in defaults have no
  // more than three sentences each, so the cut only affects longer lists from the catalog, which
  // should therefore start with what matters most.
  const limitations = getAssistantLimitations(integration).slice(0, 3)
  const { write_safety: safety } = integration
  return (
    <Section title="What Quorvin can do" className="qv-section-quiet" hidesTitleFromAssistant>
      <Sentences sentences={getAssistantCapabilities(integration).slice(0, 5)} />
      {limitations.length > 0 && (
        <>
          <h4>Boundaries</h4>
          <Sentences sentences={limitations} />
        </>
      )}
      {safety && <p>Safety: {safety}</p>}
    </Section>
  )
}

/**
 * The sentence itself serves as the React key, so a list must not contain the same sentence twice.
 */
const Sentences = ({ sentences }: { sentences: readonly string[] }) => (
  <ul className="qv-integrations-list">
    {sentences.map((sentence) => (
      <li key={sentence}>{sentence}</li>
    ))}
  </ul>
)
