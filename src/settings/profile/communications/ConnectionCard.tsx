import {
  Badge,
  Button,
  ChoiceMenu,
  EditInPlace,
  Facts,
  HelpPopover,
  Hint,
  Section,
  Toolbar,
} from '../../../kit/ui/index.ts'
import {
  ImapAccountForm,
  MailboxManager,
  MailboxSection,
  ReviewFoldersPicker,
} from '../../../panels/email/index.ts'
import {
  canDisconnect,
  canDo,
  isActive,
  isOwn,
  reconnectAddress,
  type ProviderConnection,
} from './connections.ts'
import type { Connections } from './useConnections.ts'

interface ConnectionCardProps {
  connection: ProviderConnection
  accounts: Connections
}

export function ConnectionCard({ connection, accounts }: ConnectionCardProps) {
  const { uuid, label, provider, provider_label, email_address, capabilities } = connection
  const isBusy = accounts.isBusyWith(connection)
  const address = isActive(connection) ? null : reconnectAddress(connection)
  const readsMail = canDo(connection, 'email')
  const marks = [
    !isActive(connection) && 'Reconnect needed',
    connection.is_default_email && 'Default email',
    connection.is_default_calendar && 'Preferred connected account',
  ].filter((mark) => mark !== false)
  return (
    <Section
      family="pf"
      icon="mail"
      title={[label, provider_label].filter(Boolean).join(' · ')}
      hint={[email_address || 'Connected account', ...marks].join(' · ')}
      mountOnOpen
    >
      <div className="qv-profile-account">
        <EditInPlace
          label="Account label"
          value={label}
          onSave={(typed) => accounts.rename(connection, typed)}
          field="connection.label"
        />
        {marks.map((mark) => (
          <Badge key={mark} tone={mark === 'Reconnect needed' ? 'warning' : 'neutral'}>
            {mark}
          </Badge>
        ))}
        {readsMail && isActive(connection) && (
          <Badge tone="success">Available for chat triage</Badge>
        )}
      </div>
      <Facts
        facts={[
          ['Account', email_address || 'Connected account'],
          [
            'Used for',
            capabilities.map((it) => (it === 'email' ? 'Email' : 'Calendar')).join(' + '),
          ],
          ['Connection', originOf(connection)],
        ]}
      />
      {provider === 'gmail' && readsMail && (
        <HelpPopover title="Mailbox controls">
          <Hint>
            This Google OAuth inbox stays read-only. Mailbox controls are available for IMAP and
            Microsoft accounts with the required permission.
          </Hint>
        </HelpPopover>
      )}
      {provider === 'imap' && (
        <Section family="pf" icon="settings" title="Connection settings" mountOnOpen>
          <ImapAccountForm connectionUuid={uuid} onSaved={accounts.reload} />
        </Section>
      )}
      {(provider === 'imap' || provider === 'outlook') && readsMail && isActive(connection) && (
        <>
          <div data-email-review-account={uuid}>
            <MailboxSection
              icon="folder"
              title={`${provider === 'outlook' ? 'Outlook' : 'IMAP'} Review Folders`}
            >
              <ReviewFoldersPicker connectionUuid={uuid} provider={provider} />
            </MailboxSection>
          </div>
          <MailboxManager connectionUuid={uuid} />
        </>
      )}
      {canDo(connection, 'calendar') && (
        <AccountCalendar connection={connection} accounts={accounts} />
      )}
      <Toolbar>
        {address && (
          <Button tone="primary" size="small" onClick={() => accounts.signIn(address)}>
            Reconnect
          </Button>
        )}
        {canDisconnect(connection) && (
          <Button
            tone="danger"
            size="small"
            disabled={isBusy}
            onClick={() => void accounts.disconnect(connection)}
          >
            Disconnect
          </Button>
        )}
      </Toolbar>
    </Section>
  )
}

function originOf(connection: ProviderConnection): string {
  if (connection.credential_source === 'connection') return 'Added in Profile'
  return isOwn(connection)
    ? 'IMAP connection · settings below'
    : 'Shared connection · manage in Integrations'
}

/**
 * Selects which calendar of the account is used. The list is only loaded when the user wants to
 * choose.
 */
function AccountCalendar({ connection, accounts }: ConnectionCardProps) {
  const calendars = accounts.calendarsOf(connection)
  const isBusy = accounts.isBusyWith(connection)
  const { default_calendar_id: chosen, default_calendar_name: current } = connection
  if (!calendars)
    return (
      <div className="qv-profile-account">
        {current && <span>Calendar: {current}</span>}
        <Button
          tone="quiet"
          size="small"
          disabled={isBusy}
          onClick={() => accounts.loadCalendars(connection)}
        >
          {isBusy ? 'Checking calendars…' : 'Choose calendar'}
        </Button>
      </div>
    )
  return (
    <ChoiceMenu
      label="Calendar used for this account"
      help={current && `Current: ${current}`}
      field="accountCalendar"
      busy={isBusy}
      value={chosen}
      onChange={(id) => {
        const next = calendars.find((calendar) => calendar.id === id)
        if (next) accounts.chooseCalendar(connection, next)
      }}
      options={[
        { value: '', label: 'Choose a calendar…' },
        ...calendars.map(({ id, name, provider_default: isUsual }) => ({
          value: id,
          label: isUsual ? `${name} (provider default)` : name,
        })),
      ]}
    />
  )
}
