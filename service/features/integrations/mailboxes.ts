/*
 * Lets users list, rename, add and disconnect email accounts and choose which of them serve as
 * defaults or feed the automations. The accounts live in the table of `integrations`, so changes
 * here also affect the status of services such as Gmail. The automation choices are kept in this
 * function, once per world, and refer to accounts by `uuid`. Such a reference may outlive its
 * account, so its availability is worked out anew for each reply.
 */
import { refuse, type World } from '../../world/world.ts'
import integrations from './integrations.ts'

const MAX_CONNECTIONS = 3

/**
 * Endpoints for managing connected mailboxes. Users can rename them, choose the default ones and
 * disconnect them.
 */
export default function mailboxConnections(world: World) {
  const { mailboxes, getInboxes, getMailbox, removeMailbox } = world.use(integrations)
  let automation = {
    briefing_connection_uuid: mailboxes.all()[0]?.uuid ?? null,
    receipt_scan_enabled: false,
    receipt_connection_uuid: null as string | null,
    version: 1,
  }
  const isReadableInbox = (uuid: string | null) => getInboxes().some((it) => it.uuid === uuid)
  // Counts Gmail and IMAP accounts that users have added, whatever their status. In the sample,
  // “Office” belongs to the company and Outlook is left out, so “Estimates” and “Old office” make
  // 2 of 3.
  const countManualImapConnections = () =>
    mailboxes
      .all()
      .filter((it) => it.provider !== 'outlook' && it.credential_source === 'connection').length

  // The calendars and their error are left out of this list. They have their own endpoint, so one
  // unreadable calendar doesn't make the whole list fail.
  world.on('GET /api/profile/provider-connections', () => ({
    connections: mailboxes.all().map(({ id, calendars, calendar_error, host, ...sent }) => sent),
    imap_limit: MAX_CONNECTIONS,
    manual_imap_connections_count: countManualImapConnections(),
    automation_preferences: {
      ...automation,
      briefing_source_available: isReadableInbox(automation.briefing_connection_uuid),
      receipt_source_available: isReadableInbox(automation.receipt_connection_uuid),
    },
  }))
  world.on('GET /api/profile/provider-connections/:uuid/calendars', ({ params }) => {
    const { calendars, calendar_error: error } = getMailbox(params.uuid)
    if (error) throw refuse(502, error)
    return { calendars }
  })
  world.on('POST /api/profile/provider-connections/preferences', ({ json }) => {
    const input = json<Preference>()
    const { id } = getMailbox(input.connection_uuid)
    const { label, calendar_id, calendar_name } = input
    if (label !== undefined && !label.trim()) throw refuse(422, 'Give the account a name.')
    // Writes the flag to every account, true for the chosen one and false for the others, so that
    // there is exactly one default.
    const setDefaultMailbox = (defaultField: 'is_default_email' | 'is_default_calendar') => {
      for (const other of mailboxes.all())
        mailboxes.change(other.id, { [defaultField]: other.id === id })
    }
    if (input.make_default_email) setDefaultMailbox('is_default_email')
    if (input.make_default_calendar) setDefaultMailbox('is_default_calendar')
    mailboxes.change(id, {
      ...(label && { label }),
      ...(calendar_id && {
        default_calendar_id: calendar_id,
        default_calendar_name: calendar_name ?? null,
      }),
    })
    return { success: true, message: 'Account preference saved.' }
  })
  world.on('POST /api/profile/provider-connections/automation-preferences', ({ json }) => {
    // The version guards against overwriting newer choices. Two windows open with version 1: the
    // first one to save raises it to 2, and the second, still sending 1, gets a 409.
    const { version, ...chosen } = json<typeof automation>()
    if (version !== automation.version)
      throw refuse(409, 'These choices have changed since you opened them. Check them again.')
    const next = { ...automation, ...chosen }
    // `getMailbox` throws for an unknown account, so this must come before the assignment. The
    // receipt account may be null while scanning is off.
    getMailbox(next.briefing_connection_uuid)
    if (next.receipt_scan_enabled) getMailbox(next.receipt_connection_uuid)
    automation = { ...next, version: automation.version + 1 }
    return { success: true, message: 'Automation inboxes saved.' }
  })
  world.on('POST /api/profile/provider-connections/:uuid/disconnect', ({ params }) => {
    const mailbox = getMailbox(params.uuid)
    removeMailbox(mailbox)
    return { success: true, message: `${mailbox.label} is disconnected.` }
  })

  world.on('GET /api/profile/imap-accounts', ({ query }) => {
    const { email_address: email, host } = getMailbox(query.get('connection_uuid'))
    return { settings: { email, host, port: 993 } }
  })
  world.on('POST /api/profile/imap-accounts', ({ json }) => {
    const { connection_uuid: uuid, email, host, password, label } = json<ImapForm>()
    if (!email || !host) throw refuse(422, 'Enter the address and the server of this inbox.')
    // An existing account takes up no further space, so this returns before the limit is checked.
    if (uuid) {
      mailboxes.change(getMailbox(uuid).id, { host, status: 'active' })
      return
    }
    if (!password) throw refuse(422, 'Enter the password of this inbox.')
    if (countManualImapConnections() >= MAX_CONNECTIONS)
      throw refuse(422, 'All email spaces are in use.')
    mailboxes.add({ provider: 'imap', label: label || email, email_address: email, host })
  })
}

interface Preference {
  connection_uuid: string
  label: string
  calendar_id: string
  calendar_name: string
  make_default_email: boolean
  make_default_calendar: boolean
}

interface ImapForm {
  connection_uuid: string
  email: string
  host: string
  password: string
  label: string
}
