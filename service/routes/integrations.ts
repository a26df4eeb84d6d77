import { refuse, type World } from '../world.ts'
import session from './session.ts'

/** The outside services that the company and its people have connected. */
export default function integrations(world: World) {
  const { role } = world.use(session)
  const own = {
    google_calendar: { name: 'Google Calendar', connection_status: 'connected' },
    google_drive: { name: 'Google Drive', connection_status: 'connected' },
    dropbox: { name: 'Dropbox', connection_status: 'disconnected' },
  }
  const company = {
    jobnimbus: { name: 'JobNimbus', connection_status: 'active' },
    quickbooks: { name: 'QuickBooks', connection_status: 'connected' },
    slack: { name: 'Slack', connection_status: 'connected' },
    mailchimp: { name: 'Mailchimp', connection_status: 'error' },
    jira: { name: 'Jira', connection_status: 'not_configured' },
  }
  world.on('GET /settings/integrations', () => ({
    user: { email_provider: 'gmail' },
    role,
    user_integrations: own,
    company_integrations: company,
  }))
  world.on('GET /api/profile/provider-connections', () => ({ connections: MAILBOXES }))
  world.on('GET /api/integrations/:key/details', ({ params }) => {
    if (!(params.key in own) && !(params.key in company))
      throw refuse(404, 'There is no such integration.')
    const abilities = ABILITIES[params.key] ?? {}
    return {
      capabilities: Object.values(abilities).map((description) => ({ description })),
      available_intents: Object.keys(abilities),
    }
  })
}

const MAILBOXES = [
  {
    uuid: '5f0c8f0e-6f6e-4f0b-9a53-0d1f5f6f7a01',
    provider: 'gmail',
    label: 'Office',
    provider_label: 'Gmail',
    email_address: 'office@brightwater.example',
    status: 'active',
    capabilities: ['email', 'calendar'],
    is_default_email: true,
    is_default_calendar: true,
    credential_source: 'connection',
  },
]

/** What the assistant can do with a service, by intent. */
const ABILITIES: Record<string, Record<string, string>> = {
  google_drive: {
    'drive.recent': 'Lists files that were changed lately.',
    'drive.list': 'Looks through folders.',
    'drive.read': 'Reads files and answers questions about them.',
  },
  jobnimbus: {
    'jobnimbus.schedule.today': 'Reads the schedule.',
    'jobnimbus.activity.list': 'Sums up what happened on a job.',
    'jobnimbus.task.create': 'Creates tasks after you confirm them.',
  },
  quickbooks: { 'finance.invoice.search': 'Finds invoices and what is still owed.' },
  slack: {
    'slack.channels': 'Lists channels.',
    'slack.unread': 'Reads new messages.',
    'slack.search': 'Searches messages.',
  },
}
