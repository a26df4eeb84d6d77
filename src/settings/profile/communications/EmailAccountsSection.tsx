/*
 * Lets the user add email accounts, choose the defaults and automation inboxes, and open a card
 * for each connected account. One `accounts` object supplies the list, the busy state and the
 * actions to all parts, so a reload or a change reaches them together. The email-capable
 * connections are picked out once and shared by the default and automation menus. Sections with
 * choices wait for the loaded list, and the automation part also needs saved preferences and at
 * least one inbox.
 */
import {
  Button,
  SelectMenu,
  ErrorNotices,
  FieldGrid,
  HelpPopover,
  HintText,
  Notice,
  Section,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { CalendarDestinationPicker } from '../../../panels/calendar/index.ts'
import { AddEmailAccount, MailboxSection } from '../../../panels/email/index.ts'
import { ConnectionCard } from './ConnectionCard.tsx'
import {
  getConnectionLabelWithEmail,
  hasConnectionCapability,
  isConnectionActive,
  type AutomationInboxPreferences,
  type ProviderConnection,
} from './connections.ts'
import type { ConnectedAccounts } from './useProviderConnections.ts'

interface EmailAccountsSectionProps {
  accounts: ConnectedAccounts
  /** Opens the section and scrolls to it. True if the panel was opened for this section. */
  shouldOpen: boolean
  onOpenIntegrations: () => void
}

/**
 * Section for managing the connected email and calendar accounts, and for choosing what each of
 * them is used for.
 */
export function EmailAccountsSection(props: EmailAccountsSectionProps) {
  const { accounts, shouldOpen, onOpenIntegrations } = props
  // Kept apart from the fallback list below, because an empty `connections` can't tell "still
  // loading" from "no accounts". `microsoftConnected`, for example, is undefined before loading
  // and false afterwards if there is no Outlook account.
  const loadedAccounts = accounts.list.data
  const connections = loadedAccounts?.connections ?? []
  // Accounts that need to be reconnected stay in this list. `createInboxOptions` shows them as
  // disabled, so a current choice keeps its label even when the account becomes inactive.
  // Calendar-only accounts are left out.
  const inboxes = connections.filter((connection) => hasConnectionCapability(connection, 'email'))
  // Undefined until the accounts have loaded, in which case `imapFull` is false and the limit is
  // not yet applied.
  const imapCount = loadedAccounts?.manual_imap_connections_count
  // The fallback applies before loading and when the response has no limit. With it, 2 IMAP
  // accounts leave room for one more and 3 count as full. A limit of 0 is kept, because `??`
  // replaces only null and undefined, and so is reached with no accounts at all.
  const imapLimit = loadedAccounts?.imap_limit ?? 3
  return (
    <Section
      toolGroup="pf"
      icon="mail"
      title="Email & Calendar Accounts"
      // A number above 0 opens the section when it is mounted.
      openSignal={shouldOpen ? 1 : undefined}
    >
      <ErrorNotices loadState={accounts.list} actionRunner={accounts} />
      <HelpPopover title="Email & Calendar Accounts">
        <HintText>
          Open an account to manage its connection and available controls. Choose your defaults and
          automation inboxes separately below.
        </HintText>
      </HelpPopover>
      <Section
        toolGroup="pf"
        icon="add"
        title="Add an email account"
        hint="Gmail, Microsoft or another email provider"
        mountOnOpen
      >
        <AddEmailAccount
          imapCount={imapCount}
          imapLimit={imapLimit}
          imapFull={imapCount !== undefined && imapCount >= imapLimit}
          microsoftConnected={
            loadedAccounts && connections.some(({ provider }) => provider === 'outlook')
          }
          onSaved={accounts.reload}
        />
      </Section>
      {loadedAccounts && <DefaultEmailAndCalendarSection accounts={accounts} inboxes={inboxes} />}
      {loadedAccounts?.automation_preferences && inboxes.length > 0 && (
        <AutomationInboxSettings
          accounts={accounts}
          inboxes={inboxes}
          preferences={loadedAccounts.automation_preferences}
        />
      )}
      {connections.length > 0 && <h4 className="qv-profile-heading">Connected accounts</h4>}
      {connections.map((connection) => (
        <ConnectionCard key={connection.uuid} connection={connection} accounts={accounts} />
      ))}
      <Toolbar>
        <Button tone="quiet" size="small" onClick={onOpenIntegrations}>
          Manage shared provider connections in Integrations
        </Button>
      </Toolbar>
    </Section>
  )
}

interface InboxesProps {
  accounts: ConnectedAccounts
  /**
   * Connections with the email capability, whether active or not. The menus look up the chosen id
   * in this list.
   */
  inboxes: readonly ProviderConnection[]
}

/**
 * The email menu saves its choice straight away through `accounts`, whereas the calendar picker
 * gets no data from here except whether to be disabled.
 */
function DefaultEmailAndCalendarSection({ accounts, inboxes }: InboxesProps) {
  // Searches just the inboxes, so the menu falls back to its placeholder if none of them is marked
  // as the default.
  const defaultInbox = inboxes.find((connection) => connection.is_default_email)
  return (
    <Section
      toolGroup="pf"
      icon="check"
      title="Default accounts"
      hint="Choose the email and calendar accounts Quorvin uses by default"
      mountOnOpen
    >
      <SelectMenu
        label="Default email account"
        help="Used when a background or ordinary inbox request needs one default. It does not prevent chat from using any other active Email account and does not move the automation choices below."
        assistantFieldName="defaultEmail"
        busy={accounts.isBusy}
        value={defaultInbox?.uuid ?? ''}
        onChange={(uuid) => {
          // Turns the id from the menu back into the connection that `makeDefaultEmail` needs. The
          // placeholder matches no inbox, so choosing it does not remove the current default.
          const next = inboxes.find((connection) => connection.uuid === uuid)
          if (next) void accounts.makeDefaultEmail(next)
        }}
        options={[
          { value: '', label: 'Choose an email account…' },
          ...createInboxOptions(inboxes, ' — reconnect needed'),
        ]}
      />
      <CalendarDestinationPicker kind="primary" disabled={accounts.isBusy} />
    </Section>
  )
}

/**
 * Menu value that stands beside the inbox ids but is not one. It has to be translated into
 * `receipt_scan_enabled: false` before saving and must never be sent as a connection id.
 */
const OFF = 'off'

/**
 * Each menu passes on only the fields it changes. `saveAutomationInboxes` accepts such a partial
 * change, merges it over the current preferences, and throws without sending a request if the
 * result has no briefing inbox, or has scanning enabled without a receipt inbox.
 */
function AutomationInboxSettings({
  accounts,
  inboxes,
  preferences,
}: InboxesProps & { preferences: AutomationInboxPreferences }) {
  /** Returns the id of an inbox, or an empty string if it is no longer connected. */
  const getInboxIdIfExists = (inboxId: string | null) =>
    inboxes.find(({ uuid }) => uuid === inboxId)?.uuid ?? ''
  // Has three possible outcomes. With scanning disabled it is "off", even if an inbox id is still
  // stored. With scanning enabled it is the stored id if that inbox is in the list, and otherwise
  // empty, so the menu asks for a new choice instead of showing an inbox that is gone.
  const receiptChoice = preferences.receipt_scan_enabled
    ? getInboxIdIfExists(preferences.receipt_connection_uuid)
    : OFF
  // The briefing menu offers this entry at all times, as it has no "off" choice. The receipt menu
  // adds it only while its own value is empty; once an inbox or "off" is selected, the entry would
  // have no use there.
  const noInbox = { value: '', label: 'Choose one inbox…' }
  return (
    <MailboxSection
      icon="clipboard"
      title="Automation inboxes"
      hint="Select an inbox for briefings and receipt scanning"
      help="Choose one exact inbox for each unattended workflow. Quorvin never blends work and personal mail here, and changing the general default above will not move these automations."
    >
      <FieldGrid columns={2}>
        <FieldGrid>
          <SelectMenu
            label="Morning, afternoon & Bell updates"
            assistantFieldName="briefingInbox"
            busy={accounts.isBusy}
            value={getInboxIdIfExists(preferences.briefing_connection_uuid)}
            onChange={(uuid) => accounts.chooseInboxes({ briefing_connection_uuid: uuid })}
            options={[noInbox, ...createInboxOptions(inboxes)]}
          />
          {!preferences.briefing_source_available && (
            <Notice tone="warning">
              The selected source is unavailable. Quorvin will not substitute another inbox.
            </Notice>
          )}
        </FieldGrid>
        <FieldGrid>
          <SelectMenu
            label="Expense Tracker e-receipts"
            assistantFieldName="receiptInbox"
            busy={accounts.isBusy}
            value={receiptChoice}
            onChange={(uuid) =>
              accounts.chooseInboxes(
                uuid === OFF
                  ? { receipt_scan_enabled: false }
                  : { receipt_scan_enabled: true, receipt_connection_uuid: uuid },
              )
            }
            options={[
              ...(receiptChoice === '' ? [noInbox] : []),
              { value: OFF, label: 'Off — do not scan email receipts' },
              ...createInboxOptions(inboxes),
            ]}
          />
          {preferences.receipt_scan_enabled && !preferences.receipt_source_available && (
            <Notice tone="warning">
              The selected source is unavailable. Receipt scanning is paused; no fallback inbox will
              be used.
            </Notice>
          )}
        </FieldGrid>
      </FieldGrid>
    </MailboxSection>
  )
}

/** Creates the options for selecting an inbox. Inboxes that have to be reconnected are disabled. */
const createInboxOptions = (inboxes: readonly ProviderConnection[], inactiveSuffix = '') =>
  inboxes.map((connection) => ({
    value: connection.uuid,
    label: `${getConnectionLabelWithEmail(connection)} (${connection.provider_label})${isConnectionActive(connection) ? '' : inactiveSuffix}`,
    disabled: !isConnectionActive(connection),
  }))
