import { useState, type ReactNode } from 'react'
import { UnsavedInputContext, useUnsavedInputTracker } from '../../../kit/context/index.ts'
import { ProviderIcon } from '../../../kit/icons/index.ts'
import {
  Badge,
  Button,
  Card,
  InlineConfirmation,
  ErrorNotices,
  Notice,
  Row,
  Section,
  type Tone,
} from '../../../kit/ui/index.ts'
import { useZohoPeopleConnection, type ZohoPeopleConnection } from './useZohoPeopleConnection.ts'
import type { ZohoPeopleStatus } from './zohoPeople.ts'
import { ZohoPeopleConnectForm } from './ZohoPeopleConnectForm.tsx'

interface ZohoPeopleProps {
  /**
   * Called when the connection to Zoho People may have changed, so that the catalog has to be
   * reloaded.
   */
  onChanged: () => unknown
}

const DESCRIPTION =
  'Employee directory, time off and optional attendance from your Zoho People account.'

/**
 * Stores whether the form for connecting Zoho People is open. `toggle` asks for confirmation before
 * it discards unsaved input.
 */
function useConnectFormState() {
  const [isOpen, setOpen] = useState(false)
  const unsavedInput = useUnsavedInputTracker()
  return {
    isOpen,
    unsavedInput,
    close: () => setOpen(false),
    toggle: () => unsavedInput.confirmLeave(() => setOpen(!isOpen), 'Discard what you typed here?'),
  }
}

/** The card of Zoho People among the services that can be connected. */
export function ZohoPeopleCard({ onChanged }: ZohoPeopleProps) {
  const zohoConnection = useZohoPeopleConnection(onChanged)
  const connectForm = useConnectFormState()
  const { data } = zohoConnection.statusLoad
  return (
    <Card
      className="qv-integration-card"
      data-qv-record="integration zoho_people"
      data-state={data && getConnectionState(data).key}
      data-wide={connectForm.isOpen || undefined}
      startContent={<Icon />}
      title="Zoho People"
      endContent={<ConnectionStateBadge status={data} />}
      note={DESCRIPTION}
      actions={<ZohoConnectionActions zohoConnection={zohoConnection} connectForm={connectForm} />}
    >
      <Capabilities />
      {data?.connected && data.label && <p className="qv-integration-account">{data.label}</p>}
      <ZohoConnectionNoticesAndForm zohoConnection={zohoConnection} connectForm={connectForm} />
    </Card>
  )
}

/** The row of Zoho People among the connected services. */
export function ZohoPeopleConnectionRow({ onChanged }: ZohoPeopleProps) {
  const zohoConnection = useZohoPeopleConnection(onChanged)
  const connectForm = useConnectFormState()
  const [isExpanded, setExpanded] = useState(false)
  const { data, error } = zohoConnection.statusLoad
  // Whether there is an error or an open form. Both stay visible even if the row is collapsed.
  const needsAttention = connectForm.isOpen || Boolean(zohoConnection.action.error || error)
  return (
    <Row
      className="qv-connected-service"
      data-qv-record="integration zoho_people"
      startContent={<Icon />}
      title={
        <>
          Zoho People <ConnectionStateBadge status={data} />
        </>
      }
      note={(data?.connected && data.label) || DESCRIPTION}
      onOpen={() => setExpanded(!isExpanded)}
      isExpandable
      isCollapsed={!isExpanded && !needsAttention}
      below={
        <div className="qv-connected-details">
          <ZohoConnectionNoticesAndForm zohoConnection={zohoConnection} connectForm={connectForm} />
          <p>{DESCRIPTION}</p>
          <Capabilities />
        </div>
      }
      actions={
        <ZohoConnectionActions zohoConnection={zohoConnection} connectForm={connectForm} hidesRow />
      }
    />
  )
}

const Icon = () => (
  <span className="qv-integration-icon" aria-hidden="true">
    <ProviderIcon provider="zoho_people" />
  </span>
)

const STATES = {
  connected: { label: 'Connected', tone: 'success' },
  error: { label: 'Reconnect', tone: 'error' },
  disconnected: { label: 'Not Connected', tone: 'neutral' },
} satisfies Record<string, { label: string; tone: Tone }>

function getConnectionState({ connected, status }: ZohoPeopleStatus) {
  const key = connected ? 'connected' : status === 'needs_attention' ? 'error' : 'disconnected'
  return { key, ...STATES[key] }
}

function ConnectionStateBadge({ status }: { status: ZohoPeopleStatus | undefined }): ReactNode {
  const { label, tone }: { label: string; tone: Tone } = status
    ? getConnectionState(status)
    : { label: 'Checking', tone: 'neutral' }
  return <Badge tone={tone}>{label}</Badge>
}

interface ActionsProps {
  zohoConnection: ZohoPeopleConnection
  connectForm: ReturnType<typeof useConnectFormState>
}

/**
 * Buttons to connect, test and disconnect the Zoho People account. Set `hidesRow` if the
 * surrounding list only contains connected services, because disconnecting then removes the row.
 */
function ZohoConnectionActions({
  zohoConnection,
  connectForm,
  hidesRow = false,
}: ActionsProps & { hidesRow?: boolean }) {
  const { statusLoad, action } = zohoConnection
  if (statusLoad.data?.connected)
    return (
      <>
        <Button
          size="small"
          busy={action.isBusy('test')}
          disabled={action.busy}
          onClick={() => void zohoConnection.test()}
        >
          Test
        </Button>
        <InlineConfirmation
          question="Disconnect your People account and remove its saved HR snapshots?"
          confirmLabel="Disconnect account"
          recordName="Zoho People"
          cancelLabel="Keep connected"
          onConfirm={zohoConnection.disconnect}
          hidesRow={hidesRow}
          trigger={(button) => (
            <Button tone="danger" size="small" disabled={action.busy} {...button}>
              Disconnect
            </Button>
          )}
        />
      </>
    )
  return (
    <Button
      tone="primary"
      size="small"
      disabled={!statusLoad.data || statusLoad.data.configured === false}
      aria-expanded={connectForm.isOpen}
      onClick={connectForm.toggle}
    >
      {statusLoad.data?.status === 'needs_attention' ? 'Reconnect' : 'Connect'}
    </Button>
  )
}

const Capabilities = () => (
  <Section title="What Quorvin can do" className="qv-section-quiet" hidesTitleFromAssistant>
    <ul className="qv-integrations-list">
      <li>Read employee details, leave requests and optional attendance permitted by Zoho.</li>
      <li>Keep saved updates for quick recall in the HR panel and chat.</li>
      <li>Enable the panel in Settings & Account → Customize Tools → Integrations.</li>
    </ul>
    <p>Use Zoho People to edit HR records. This connection is separate from Zoho CRM.</p>
  </Section>
)

/** Shows errors of the Zoho People connection, and the form for a new connection. */
function ZohoConnectionNoticesAndForm({ zohoConnection, connectForm }: ActionsProps) {
  const { statusLoad, action } = zohoConnection
  return (
    <>
      <ErrorNotices loadState={statusLoad} actionRunner={action} />
      {statusLoad.data?.configured === false && (
        <Notice tone="warning">The server’s Zoho OAuth application needs configuration.</Notice>
      )}
      {statusLoad.data && !statusLoad.data.connected && connectForm.isOpen && (
        <UnsavedInputContext value={connectForm.unsavedInput}>
          <ZohoPeopleConnectForm
            status={statusLoad.data}
            zohoConnection={zohoConnection}
            onClose={connectForm.close}
          />
        </UnsavedInputContext>
      )}
    </>
  )
}
