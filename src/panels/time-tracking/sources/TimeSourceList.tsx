import { useForm, type Loaded } from '../../../kit/data/index.ts'
import {
  Badge,
  Button,
  confirmAction,
  HintText,
  List,
  Notice,
  NewTabLink,
  ActionError,
  Row,
  SecretField,
  Section,
  SupportCallout,
  type Tone,
} from '../../../kit/ui/index.ts'
import { formatWorkDate } from '../display.ts'
import { connectPaymo, disconnectPaymo } from '../requests.ts'
import { PAYMO_APP, TIME_SOURCES, type SourceStatus, type TimeSource } from '../time.ts'
import type { TimeTracking } from '../useTimeTracking.ts'

/** Lists the other tools from which hours are imported, with the status of their connection. */
export const TimeSourceList = ({ timeTracking }: { timeTracking: TimeTracking }) => (
  <Section
    title="Connected Integrations"
    toolGroup="work"
    collapsible="phone"
    hidesTitleFromAssistant
  >
    <List>
      {TIME_SOURCES.map((source) => (
        <TimeSourceCard
          key={source.key}
          timeTracking={timeTracking}
          source={source}
          load={timeTracking.sources[source.key]}
        />
      ))}
    </List>
    {Object.values(timeTracking.sources).some(
      ({ data }) => data && data.status !== 'connected',
    ) && <SupportCallout />}
  </Section>
)

const STATUS_BADGES: Record<string, { label: string; tone: Tone }> = {
  connected: { label: 'Connected', tone: 'success' },
  expired: { label: 'Token expired', tone: 'warning' },
  error: { label: 'Error', tone: 'error' },
}

const NOT_CONNECTED = { label: 'Not connected', tone: 'neutral' } as const

interface SourceProps {
  timeTracking: TimeTracking
  source: TimeSource
  load: Loaded<SourceStatus>
}

function TimeSourceCard({ timeTracking, source, load }: SourceProps) {
  const { name, signIn } = source
  const { action } = timeTracking
  const { data } = load
  const isConnected = data?.status === 'connected'
  // Only Paymo is connected with an API key. The other tools have a URL for signing in.
  const usesApiKey = !signIn
  const needsApiKey = data !== undefined && !isConnected && usesApiKey
  // While the form asks for a key, Paymo counts as not connected, whatever its status says.
  const status = needsApiKey ? 'disconnected' : data?.status
  const badge = STATUS_BADGES[status ?? ''] ?? NOT_CONNECTED

  const confirmAndDisconnectPaymo = () => {
    if (!confirmAction('Disconnect Paymo? Existing imported entries will remain.')) return
    void action.run('disconnect', name, async () => {
      await disconnectPaymo()
      await load.reload()
    })
  }
  return (
    <Row
      title={
        <>
          {name} {data && <Badge tone={badge.tone}>{badge.label}</Badge>}
        </>
      }
      note={
        isConnected && data.last_synced
          ? `Last sync: ${formatWorkDate(data.last_synced)}`
          : undefined
      }
      below={
        (load.error || needsApiKey) && (
          <>
            {load.error && (
              <Notice tone="error" onRetry={() => void load.reload()} retrying={load.refreshing}>
                The status of {name} could not be read.
              </Notice>
            )}
            {needsApiKey && <PaymoKeyForm load={load} />}
          </>
        )
      }
    >
      {isConnected && (
        <Button
          size="small"
          icon="refresh"
          busy={action.isBusy('sync')}
          disabled={action.busy}
          onClick={() => void timeTracking.sync()}
        >
          Sync Now
        </Button>
      )}
      {isConnected && usesApiKey && (
        <Button
          size="small"
          tone="danger"
          busy={action.isBusy('disconnect')}
          disabled={action.busy}
          onClick={confirmAndDisconnectPaymo}
        >
          Disconnect
        </Button>
      )}
      {data && !isConnected && signIn && data.oauth_configured && (
        <Button
          size="small"
          icon="external"
          onClick={() => void action.run('sign in', () => timeTracking.signIn(signIn))}
        >
          Connect {name}
        </Button>
      )}
      {data && !isConnected && signIn && !data.oauth_configured && (
        <small title={`Quorvin's ${name} OAuth app is not configured on this server`}>
          OAuth not configured
        </small>
      )}
    </Row>
  )
}

function PaymoKeyForm({ load }: { load: Loaded<SourceStatus> }) {
  const form = useForm(
    { key: '' },
    async ({ key }) => {
      await connectPaymo(key)
      // Mark Paymo as connected even if the reload fails, so that the user isn't asked for another
      // key.
      load.setData((current) => ({ ...current, status: 'connected' }))
      await load.reload()
      return { key: '' }
    },
    { createsRecord: true },
  )
  return (
    <form className="qv-work-key-row" aria-label="Connect Paymo" onSubmit={form.submit}>
      <SecretField
        label="Paymo API key"
        hideLabel
        placeholder="Paste your Paymo API key..."
        readOnly={form.saving}
        value={form.values.key}
        onChange={(key) => form.change({ key })}
      />
      <Button
        type="submit"
        tone="primary"
        busy={form.saving}
        disabled={form.values.key.trim() === ''}
      >
        {form.saving ? 'Connecting…' : 'Connect'}
      </Button>
      <ActionError>{form.error}</ActionError>
      <HintText>
        <NewTabLink href={PAYMO_APP}>Open Paymo</NewTabLink>, then click your profile picture → Your
        Settings → App Passwords (API Keys) → Generate.
      </HintText>
    </form>
  )
}
