/*
 * Shows one connected account with its badges, details and the controls that suit its provider,
 * capabilities and status. Both components read the account from `connection` and send changes
 * through the shared `accounts` object, which also supplies the busy state and the loaded
 * calendars. Mailbox tools need an active IMAP or Outlook account with email, whereas the IMAP
 * connection form is available even when the account is inactive. The calendar picker appears for
 * accounts with the calendar capability.
 */
import {
  Badge,
  Button,
  SelectMenu,
  InlineEditableText,
  DetailList,
  HelpPopover,
  HintText,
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
  hasConnectionCapability,
  isConnectionActive,
  isUserAddedConnection,
  getReconnectUrl,
  type ProviderConnection,
} from './connections.ts'
import { canDisconnectAccount } from './disconnect.ts'
import type { ConnectedAccounts } from './useProviderConnections.ts'

interface ConnectionCardProps {
  connection: ProviderConnection
  accounts: ConnectedAccounts
}

/**
 * Used both as the badge text and to choose the warning tone, so both places have to use the same
 * constant.
 */
const RECONNECT_NEEDED = 'Reconnect needed'

export function ConnectionCard({ connection, accounts }: ConnectionCardProps) {
  const { uuid, label, provider, provider_label, email_address, capabilities } = connection
  // Disables only the Disconnect button here. The calendar picker asks for the busy state itself.
  const isBusy = accounts.isBusyWith(connection)
  const isActive = isConnectionActive(connection)
  // Null for an active account, and also for an inactive one whose provider has no sign-in page.
  // An inactive IMAP account thus gets no Reconnect button, but its connection settings can still
  // be edited.
  const reconnectUrl = isActive ? null : getReconnectUrl(connection)
  const hasEmail = hasConnectionCapability(connection, 'email')
  // Conditions that don't apply leave `false` in the array, which the filter removes. An inactive
  // default inbox gives "Reconnect needed" and "Default email", in that order, both in the hint
  // and as badges. The texts also serve as React keys, so no two badges may have the same text.
  const badges = [
    !isActive && RECONNECT_NEEDED,
    connection.is_default_email && 'Default email',
    connection.is_default_calendar && 'Preferred connected account',
  ].filter((badge) => badge !== false)
  return (
    <Section
      toolGroup="pf"
      icon="mail"
      title={[label, provider_label].filter(Boolean).join(' · ')}
      hint={[email_address || 'Connected account', ...badges].join(' · ')}
      mountOnOpen
    >
      <div className="qv-profile-account">
        <InlineEditableText
          label="Account label"
          value={label}
          onSave={(newLabel) => accounts.rename(connection, newLabel)}
          assistantFieldName="connection.label"
        />
        {badges.map((badge) => (
          <Badge key={badge} tone={badge === RECONNECT_NEEDED ? 'warning' : 'neutral'}>
            {badge}
          </Badge>
        ))}
        {hasEmail && isActive && <Badge tone="success">Available for chat triage</Badge>}
      </div>
      <DetailList
        details={[
          ['Account', email_address || 'Connected account'],
          [
            'Used for',
            capabilities.map((it) => (it === 'email' ? 'Email' : 'Calendar')).join(' + '),
          ],
          ['Connection', describeConnectionOrigin(connection)],
        ]}
      />
      {provider === 'gmail' && hasEmail && (
        <HelpPopover title="Mailbox controls">
          <HintText>
            This Google OAuth inbox stays read-only. Mailbox controls are available for IMAP and
            Microsoft accounts with the required permission.
          </HintText>
        </HelpPopover>
      )}
      {provider === 'imap' && (
        <Section toolGroup="pf" icon="settings" title="Connection settings" mountOnOpen>
          <ImapAccountForm connectionUuid={uuid} onSaved={accounts.reload} />
        </Section>
      )}
      {(provider === 'imap' || provider === 'outlook') && hasEmail && isActive && (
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
      {hasConnectionCapability(connection, 'calendar') && (
        <DefaultCalendarPicker connection={connection} accounts={accounts} />
      )}
      <Toolbar>
        {reconnectUrl && (
          <Button tone="primary" size="small" onClick={() => accounts.signIn(reconnectUrl)}>
            Reconnect
          </Button>
        )}
        {canDisconnectAccount(connection) && (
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

/**
 * The order of the checks matters. An IMAP account with the credential source "connection" is
 * described as "Added in Profile". After that first check, `isUserAddedConnection` can only be
 * true because the provider is IMAP, which is why the second text mentions IMAP.
 */
function describeConnectionOrigin(connection: ProviderConnection): string {
  if (connection.credential_source === 'connection') return 'Added in Profile'
  return isUserAddedConnection(connection)
    ? 'IMAP connection · settings below'
    : 'Shared connection · manage in Integrations'
}

/**
 * Field for selecting which calendar of the account is used. The calendars are only loaded after
 * clicking "Choose calendar".
 */
function DefaultCalendarPicker({ connection, accounts }: ConnectionCardProps) {
  // Missing until the calendars have been loaded, which keeps the button on screen. An empty list
  // counts as loaded and gives a menu with just the placeholder.
  const calendars = accounts.getCalendars(connection)
  const isBusy = accounts.isBusyWith(connection)
  const { default_calendar_id: selectedId, default_calendar_name: calendarName } = connection
  // Before loading, the saved name is the only calendar information available, so it is shown next
  // to the button. The button is disabled while the account is busy, which prevents a second click
  // from starting another load.
  if (!calendars)
    return (
      <div className="qv-profile-account">
        {calendarName && <span>Calendar: {calendarName}</span>}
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
  // The selected value comes from the connection, not from local state, so a new choice shows up
  // once the connection has been updated.
  return (
    <SelectMenu
      label="Calendar used for this account"
      help={calendarName && `Current: ${calendarName}`}
      assistantFieldName="accountCalendar"
      busy={isBusy}
      value={selectedId}
      onChange={(id) => {
        // The menu returns just an id, but `chooseCalendar` takes the whole calendar, including
        // its name. Choosing the placeholder finds no calendar and so changes nothing.
        const next = calendars.find((calendar) => calendar.id === id)
        if (next) accounts.chooseCalendar(connection, next)
      }}
      options={[
        { value: '', label: 'Choose a calendar…' },
        ...calendars.map(({ id, name, provider_default: isDefault }) => ({
          value: id,
          label: isDefault ? `${name} (provider default)` : name,
        })),
      ]}
    />
  )
}
