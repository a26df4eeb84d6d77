import { useRef, useState, type FormEvent, type ReactNode } from 'react'
import { UnsavedInputContext, useUnsavedInputTracker } from '../../../kit/context/index.ts'
import { ProviderIcon } from '../../../kit/icons/index.ts'
import { useForm } from '../../../kit/data/index.ts'
import {
  Badge,
  Button,
  Card,
  CheckboxField,
  ConfirmInPlace,
  EditForm,
  Failures,
  Notice,
  Row,
  Section,
  SelectField,
  TextField,
  type Tone,
} from '../../../kit/ui/index.ts'
import { useZohoPeople, type ZohoPeople } from './useZohoPeople.ts'
import { ZOHO_REGIONS, type ZohoPeopleStatus } from './zohoPeople.ts'

interface ZohoPeopleProps {
  /** Called when the status of the service may have changed in the catalog. */
  onChanged: () => unknown
}

const DESCRIPTION =
  'Employee directory, time off and optional attendance from your Zoho People account.'

/** Whether the form for a new connection is open. Asks before it discards input. */
function useConnecting() {
  const [isOn, setOn] = useState(false)
  const typed = useUnsavedInputTracker()
  return {
    isOn,
    typed,
    close: () => setOn(false),
    toggle: () => typed.confirmLeave(() => setOn(!isOn), 'Discard what you typed here?'),
  }
}

/** Displayed among the services that can be connected. */
export function ZohoPeopleCard({ onChanged }: ZohoPeopleProps) {
  const people = useZohoPeople(onChanged)
  const connecting = useConnecting()
  const { data } = people.status
  return (
    <Card
      className="qv-integration-card"
      data-qv-record="integration zoho_people"
      data-state={data && stateOf(data).key}
      data-wide={connecting.isOn || undefined}
      lead={<Icon />}
      title="Zoho People"
      end={<StateBadge status={data} />}
      note={DESCRIPTION}
      actions={<Actions people={people} connecting={connecting} />}
    >
      <Abilities />
      {data?.connected && data.label && <p className="qv-integration-account">{data.label}</p>}
      <Below people={people} connecting={connecting} />
    </Card>
  )
}

/** Displayed among the connected services. */
export function ZohoPeopleRow({ onChanged }: ZohoPeopleProps) {
  const people = useZohoPeople(onChanged)
  const connecting = useConnecting()
  const [isUnfolded, setUnfolded] = useState(false)
  const { data, error } = people.status
  // Errors and the form are always visible, even if the row is collapsed.
  const hasNews = connecting.isOn || Boolean(people.action.error || error)
  return (
    <Row
      className="qv-connected-service"
      data-qv-record="integration zoho_people"
      lead={<Icon />}
      title={
        <>
          Zoho People <StateBadge status={data} />
        </>
      }
      note={(data?.connected && data.label) || DESCRIPTION}
      onOpen={() => setUnfolded(!isUnfolded)}
      unfolds
      folded={!isUnfolded && !hasNews}
      below={
        <div className="qv-connected-details">
          <Below people={people} connecting={connecting} />
          <p>{DESCRIPTION}</p>
          <Abilities />
        </div>
      }
      actions={<Actions people={people} connecting={connecting} leaves />}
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

function stateOf({ connected, status }: ZohoPeopleStatus) {
  const key = connected ? 'connected' : status === 'needs_attention' ? 'error' : 'disconnected'
  return { key, ...STATES[key] }
}

function StateBadge({ status }: { status: ZohoPeopleStatus | undefined }): ReactNode {
  const { label, tone }: { label: string; tone: Tone } = status
    ? stateOf(status)
    : { label: 'Checking', tone: 'neutral' }
  return <Badge tone={tone}>{label}</Badge>
}

interface ActionsProps {
  people: ZohoPeople
  connecting: ReturnType<typeof useConnecting>
}

/**
 * `leaves`: the service disappears from the list when it's disconnected, because only connected
 * ones are listed.
 */
function Actions({ people, connecting, leaves = false }: ActionsProps & { leaves?: boolean }) {
  const { status, action } = people
  if (status.data?.connected)
    return (
      <>
        <Button
          size="small"
          busy={action.isBusy('test')}
          disabled={action.busy}
          onClick={() => void people.test()}
        >
          Test
        </Button>
        <ConfirmInPlace
          question="Disconnect your People account and remove its saved HR snapshots?"
          confirm="Disconnect account"
          record="Zoho People"
          keep="Keep connected"
          onConfirm={people.disconnect}
          leaves={leaves}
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
      disabled={!status.data || status.data.configured === false}
      aria-expanded={connecting.isOn}
      onClick={connecting.toggle}
    >
      {status.data?.status === 'needs_attention' ? 'Reconnect' : 'Connect'}
    </Button>
  )
}

const Abilities = () => (
  <Section title="What Quorvin can do" className="qv-section-quiet" named={false}>
    <ul className="qv-integrations-list">
      <li>Read employee details, leave requests and optional attendance permitted by Zoho.</li>
      <li>Keep saved updates for quick recall in the HR panel and chat.</li>
      <li>Enable the panel in Settings & Account → Customize Tools → Integrations.</li>
    </ul>
    <p>Use Zoho People to edit HR records. This connection is separate from Zoho CRM.</p>
  </Section>
)

/** Errors, and the form for a new connection. */
function Below({ people, connecting }: ActionsProps) {
  const { status, action } = people
  return (
    <>
      <Failures load={status} action={action} />
      {status.data?.configured === false && (
        <Notice tone="warning">The server’s Zoho OAuth application needs configuration.</Notice>
      )}
      {status.data && !status.data.connected && connecting.isOn && (
        <UnsavedInputContext value={connecting.typed}>
          <ConnectForm status={status.data} people={people} onClose={connecting.close} />
        </UnsavedInputContext>
      )}
    </>
  )
}

interface ConnectFormProps {
  status: ZohoPeopleStatus
  people: ZohoPeople
  onClose: () => void
}

function ConnectForm({ status, people, onClose }: ConnectFormProps) {
  const address = useRef('')
  const form = useForm(
    {
      label: status.label || 'My Zoho People',
      region: status.region || 'us',
      attendance: status.scopes.includes('attendance'),
    },
    async (wishes) => {
      address.current = await people.prepare(wishes)
      return wishes
    },
    { adds: true },
  )
  /**
   * Only sign in after the form was saved. Otherwise, the browser would ask about unsaved input
   * before it leaves the page.
   */
  const submit = async (event?: FormEvent) => {
    const isReady = await form.submit(event)
    if (isReady) await people.signIn(address.current)
    return isReady
  }
  return (
    <EditForm
      form={{ ...form, submit }}
      label="Connect Zoho People"
      save="Continue to Zoho"
      canSave={form.values.label.trim() !== '' && status.configured !== false}
      onCancel={onClose}
    >
      <TextField label="Account label" required maxLength={100} {...form.field('label')} />
      <SelectField label="Zoho region" options={ZOHO_REGIONS} {...form.field('region')} />
      {status.attendance_available && (
        <CheckboxField label="Include attendance" {...form.field('attendance')} />
      )}
    </EditForm>
  )
}
