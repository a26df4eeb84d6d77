import { Badge, Card, Facts, Notice, Section } from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import { boundariesOf, capabilitiesOf } from '../abilities.ts'
import { isConnected, isFinance, mayManage, type Integration } from '../catalogue.ts'
import { ServiceIcon } from '../ServiceIcon.tsx'
import type { AddViewProps } from './AddView.tsx'
import { CardActions } from './CardActions.tsx'
import { ExpenseBridge } from './ExpenseBridge.tsx'
import { FinanceFacts } from './FinanceFacts.tsx'
import { ACCESS_MODES, isComing, needsAccess, stateOf } from './state.ts'
import { WriteControls } from './WriteControls.tsx'

export interface IntegrationCardProps extends AddViewProps {
  integration: Integration
}

/** A service with its status, its capabilities and the buttons to connect it. */
export function IntegrationCard(props: IntegrationCardProps) {
  const { integration, integrations } = props
  const { key, connection_status: status, access_required_copy: condition } = integration
  const { label, tone } = stateOf(integration)
  const connected = isConnected(integration)
  const hasControls = connected && isFinance(integration) && integrations.rights.managesFinance
  const test = integrations.testOf(integration)
  const { name, description } = wordsOf(integration)
  return (
    <Card
      className="qv-integration-card"
      data-qv-record={`integration ${key}`}
      data-state={connected ? 'connected' : isComing(integration) ? 'coming' : status}
      data-wide={hasControls || undefined}
      lead={<ServiceIcon integration={integration} />}
      title={name}
      end={
        <Badge pill tone={tone}>
          {label}
        </Badge>
      }
      note={description}
      actions={
        <CardActions
          {...props}
          isOpenToAll={!isComing(integration) && !needsAccess(integration)}
          mayManage={mayManage(integration, integrations.rights)}
        />
      }
    >
      <AccessMode integration={integration} />
      {condition && (
        <Notice>
          <strong>Access required before connection</strong>
          <p>{condition}</p>
        </Notice>
      )}
      <Abilities integration={integration} />
      {connected && integration.connected_account && (
        <p className="qv-integration-account">{integration.connected_account}</p>
      )}
      <FinanceFacts integration={integration} integrations={integrations} />
      {hasControls && (
        <div className="qv-finance-controls">
          <WriteControls integration={integration} onChange={integrations.changeFinance} />
          <ExpenseBridge integration={integration} onChange={integrations.changeFinance} />
        </div>
      )}
      {test && !test.isOk && test.text !== integration.connection_error && (
        <Notice tone="error">{test.text}</Notice>
      )}
    </Card>
  )
}

/** Gmail is connected with an app password, which its usual description doesn't mention. */
function wordsOf({ key, name, description, connection_status: status }: Integration) {
  const isNew = !status || status === 'disconnected' || status === 'not_configured'
  if (key === 'gmail' && isNew)
    return {
      name: 'Gmail / Google Workspace',
      description: 'Connect your inbox using a Google app password.',
    }
  return { name, description }
}

function AccessMode({ integration }: { integration: Integration }) {
  const { planned_transport: transport, quorvin_access_mode: mode } = integration
  return (
    <>
      {mode && ACCESS_MODES[mode] && <p>{ACCESS_MODES[mode]}</p>}
      {(transport || mode) && (
        <Section title="Security and technical details" className="qv-section-quiet" named={false}>
          <Facts
            facts={[
              ['Connection', transport && titleCaseKey(transport)],
              ['Access mode', mode && titleCaseKey(mode)],
            ]}
          />
        </Section>
      )}
    </>
  )
}

function Abilities({ integration }: { integration: Integration }) {
  const boundaries = boundariesOf(integration).slice(0, 3)
  const { write_safety: safety } = integration
  return (
    <Section title="What Quorvin can do" className="qv-section-quiet" named={false}>
      <Sentences of={capabilitiesOf(integration).slice(0, 5)} />
      {boundaries.length > 0 && (
        <>
          <h4>Boundaries</h4>
          <Sentences of={boundaries} />
        </>
      )}
      {safety && <p>Safety: {safety}</p>}
    </Section>
  )
}

const Sentences = ({ of: sentences }: { of: readonly string[] }) => (
  <ul className="qv-integrations-list">
    {sentences.map((sentence) => (
      <li key={sentence}>{sentence}</li>
    ))}
  </ul>
)
