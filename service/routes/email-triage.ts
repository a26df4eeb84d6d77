import { refuse, type World } from '../world.ts'
import integrations from './integrations.ts'

/** Reviews of the mail that has come in: which mailboxes can be read, and what was found. */
export default function emailTriage(world: World) {
  const { mailboxes, mailbox } = world.use(integrations)

  world.on('GET /api/email-triage/accounts', () => ({
    accounts: mailboxes
      .all()
      .filter(({ status, capabilities }) => status === 'active' && capabilities.includes('email'))
      .map(({ uuid, label, email_address, provider, is_default_email }) => ({
        uuid,
        label,
        email: email_address,
        provider,
        is_default: is_default_email,
      })),
    literal_search_version: 1,
    max_count: 200,
  }))
  world.on('GET /api/email-triage/accounts/:uuid/folders', ({ params }) => {
    const { status, label } = mailbox(params.uuid)
    if (status !== 'active') throw refuse(409, `Sign in to ${label} again first.`)
    return { folders: FOLDERS }
  })
  world.on('GET /api/email-triage/runs', () => ({
    items: [],
    selected: null,
    has_more: false,
    next_cursor: null,
    active_count: 0,
  }))
  world.on('GET /api/email-triage/chat-updates', ({ query }) => ({
    thread_id: Number(query.get('thread_id')),
    messages: [],
    after_id: Number(query.get('after_id')),
    active_count: 0,
    has_more: false,
  }))
}

const FOLDERS = [
  { value: 'inbox', label: 'Inbox' },
  { value: 'requests', label: 'Requests' },
  { value: 'suppliers', label: 'Suppliers' },
  { value: 'newsletters', label: 'Newsletters' },
]
