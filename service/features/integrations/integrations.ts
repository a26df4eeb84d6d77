import { randomUUID } from 'node:crypto'
import { dateTimeFromNow } from '../../company/dates.ts'
import { refuse, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import people, { getFinanceRights } from '../users/people.ts'
import { ABILITIES, MAILBOXES, SERVICES } from './sample.ts'

type Capability = 'email' | 'calendar'

/** An email account that a user has connected, with its calendars. */
export interface Mailbox {
  id: number
  uuid: string
  provider: 'gmail' | 'outlook' | 'imap'
  provider_label: string
  label: string
  email_address: string
  status: 'active' | 'expired'
  capabilities: Capability[]
  is_default_email: boolean
  is_default_calendar: boolean
  /**
   * Who has connected the mailbox: "connection" if a user has added it in their profile, "company"
   * if the whole company shares it.
   */
  credential_source: 'connection' | 'company'
  default_calendar_id: string | null
  default_calendar_name: string | null
  calendars: { id: string; name: string; provider_default: boolean }[]
  /** Error message if the calendars of this account can't be read. */
  calendar_error: string | null
  /**
   * Whether the assistant can make changes in the connected account, such as adding events, or only
   * read it.
   */
  can_write: boolean
  /** The server of an IMAP mailbox. */
  host: string | null
}

/** An external service that the company or its users can connect. */
export interface OutsideService {
  name: string
  category: string
  scope: 'company' | 'personal'
  connect_level: 'admin' | 'user'
  connection_status:
    | 'connected'
    | 'active'
    | 'error'
    | 'disconnected'
    | 'not_configured'
    | 'coming_soon'
    | 'planning'
  description?: string
  connected_account?: string | null
  connection_error?: string | null
  last_successful_check_at?: string | null
  [field: string]: unknown
}

/**
 * The mailboxes and external services. The endpoints for connecting them are in `mailboxes.ts` and
 * `connections.ts`.
 */
export default function integrations(world: World) {
  const currentSession = world.use(session)
  const mailboxes = world.table<Mailbox>({
    item: 'account',
    sample: MAILBOXES,
    blank: () => ({
      uuid: randomUUID(),
      status: 'active',
      is_default_email: false,
      is_default_calendar: false,
      credential_source: 'connection',
      default_calendar_id: null,
      default_calendar_name: null,
      calendars: [],
      calendar_error: null,
      can_write: true,
      host: null,
    }),
    save: (mailbox) => ({
      ...mailbox,
      provider_label: PROVIDERS[mailbox.provider],
      capabilities:
        mailbox.capabilities ?? (mailbox.provider === 'imap' ? ['email'] : ['email', 'calendar']),
    }),
  })
  const services = new Map(structuredClone(SERVICES))

  const getIntegrationWithStatus = (key: string) => {
    const existing = services.get(key)
    if (!existing) throw refuse(404, 'This integration no longer exists.')
    const mailboxService = MAILBOX_SERVICES[key]
    if (!mailboxService) return existing
    const accounts = mailboxes
      .all()
      .filter(
        (it) =>
          it.provider === mailboxService.provider &&
          it.capabilities.includes(mailboxService.capability),
      )
    return {
      ...existing,
      connection_status: getMailboxesStatus(accounts),
      connected_account: accounts.find(({ status }) => status === 'active')?.email_address ?? null,
      last_successful_check_at: accounts.length > 0 ? dateTimeFromNow(0, '06:00') : null,
    }
  }
  /**
   * After the default account for email or calendars was removed, makes the next suitable account
   * the default.
   */
  const assignMissingDefaultMailboxes = () => {
    const activeMailboxes = mailboxes.all().filter((it) => it.status === 'active')
    const ensureDefaultMailbox = (
      capability: Capability,
      defaultFlag: 'is_default_email' | 'is_default_calendar',
    ) => {
      const nextMailbox = activeMailboxes.find((it) => it.capabilities.includes(capability))
      if (nextMailbox && !activeMailboxes.some((it) => it[defaultFlag]))
        mailboxes.change(nextMailbox.id, { [defaultFlag]: true })
    }
    ensureDefaultMailbox('email', 'is_default_email')
    ensureDefaultMailbox('calendar', 'is_default_calendar')
  }
  const isIntegrationConnected = (key: string) =>
    ['connected', 'active'].includes(getIntegrationWithStatus(key).connection_status)
  const getIntegrationsInScope = (scope: OutsideService['scope']) =>
    Object.fromEntries(
      [...services.keys()]
        .map((key) => [key, getIntegrationWithStatus(key)] as const)
        .filter(([, it]) => it.scope === scope),
    )

  const getIntegrationsByScope = () => ({
    user_integrations: getIntegrationsInScope('personal'),
    company_integrations: getIntegrationsInScope('company'),
  })
  world.on('GET /api/settings/status', getIntegrationsByScope)
  world.on('GET /settings/integrations', () => ({
    user: { email_provider: mailboxes.all().find((it) => it.is_default_email)?.provider ?? null },
    role: currentSession.role,
    account_id: currentSession.accountId,
    google_connected: isIntegrationConnected('gmail'),
    finance_permissions: getFinanceRights(world.use(people).logins.get(currentSession.user.id)),
    ...getIntegrationsByScope(),
  }))
  world.on('GET /api/integrations/:key/details', ({ params }) => {
    getIntegrationWithStatus(params.key)
    const abilities = ABILITIES[params.key] ?? {}
    return {
      capabilities: Object.values(abilities).map((description) => ({ description })),
      // Leave out `available_intents` if this service has no list of examples: the app then shows
      // all of its own examples. For an empty list, it would say that no examples are available.
      ...(ABILITIES[params.key] && { available_intents: Object.keys(abilities) }),
    }
  })

  return {
    mailboxes,
    /** Returns the connected accounts whose email can be read. */
    getInboxes: () =>
      mailboxes
        .all()
        .filter(
          ({ status, capabilities }) => status === 'active' && capabilities.includes('email'),
        ),
    getMailbox(uuid: unknown): Mailbox {
      const existing = mailboxes.all().find((it) => it.uuid === uuid)
      if (!existing) throw refuse(404, 'This account no longer exists.')
      return existing
    },
    removeMailbox({ id }: Mailbox) {
      mailboxes.remove(id)
      assignMissingDefaultMailboxes()
    },
    /** Disconnects only the email of an account. Its calendars stay connected. */
    disconnectEmail({ id }: Mailbox) {
      mailboxes.change(id, { capabilities: ['calendar'], is_default_email: false })
      assignMissingDefaultMailboxes()
    },
    getService: getIntegrationWithStatus,
    getAllServices: () =>
      [...services.keys()].map((key) => ({ ...getIntegrationWithStatus(key), key })),
    isConnected: isIntegrationConnected,
    changeService(key: string, change: Partial<OutsideService>) {
      services.set(key, { ...getIntegrationWithStatus(key), ...change })
    },
  }
}

const PROVIDERS = { gmail: 'Gmail', outlook: 'Microsoft', imap: 'IMAP' }

/**
 * Integrations whose status depends on the user's mailboxes. Each is connected if an active mailbox
 * of this provider has this capability.
 */
export const MAILBOX_SERVICES: Record<
  string,
  { provider: 'gmail' | 'outlook'; capability: Capability }
> = {
  gmail: { provider: 'gmail', capability: 'email' },
  google_calendar: { provider: 'gmail', capability: 'calendar' },
  outlook_email: { provider: 'outlook', capability: 'email' },
  outlook_calendar: { provider: 'outlook', capability: 'calendar' },
}

function getMailboxesStatus(mailboxes: Mailbox[]): OutsideService['connection_status'] {
  if (mailboxes.length === 0) return 'disconnected'
  return mailboxes.some(({ status }) => status === 'active') ? 'connected' : 'error'
}
