/*
 * Changes the connection state that the integrations feature stores, through sign-in pages, forms
 * and disconnect requests. Services with a mailbox go through the list of mailboxes, while others
 * just get a new status. Sign-in takes two requests to the same path: the first shows a page with
 * two links, and the second carries the answer, applies it and redirects back into the app.
 * Disconnecting can affect more than the service asked for, because some integrations share an
 * account.
 */
import { randomUUID } from 'node:crypto'
import { ACCOUNT } from '../../company/company.ts'
import { refuse, type Call, type World } from '../../world/world.ts'
import { renderStandalonePage } from '../app/signIn.ts'
import conversations from '../chat/conversations.ts'
import integrations, { MAILBOX_SERVICES } from './integrations.ts'

/**
 * Endpoints for connecting, testing and disconnecting external services. They accept any API key or
 * password.
 */
export default function connections(world: World) {
  const { threads } = world.use(conversations)
  const { mailboxes, removeMailbox, disconnectEmail, getService, isConnected, changeService } =
    world.use(integrations)

  // The query matters only for mailboxes, where it selects the account to reconnect or asks for
  // another one.
  const connectService = (key: string, query = new URLSearchParams()) => {
    const mailboxService = MAILBOX_SERVICES[key]
    if (mailboxService) connectMailbox(mailboxService, query)
    else
      changeService(key, {
        connection_status: 'connected',
        connection_error: null,
        last_successful_check_at: new Date().toISOString(),
      })
  }
  const connectMailbox = (
    { provider, capability }: (typeof MAILBOX_SERVICES)[string],
    query: URLSearchParams,
  ) => {
    const label = query.get('label')
    const providerMailboxes = mailboxes.all().filter((it) => it.provider === provider)
    // A mailbox named by ID or label comes first. Otherwise, unless another account is asked for,
    // the first mailbox of this provider that lacks the requested capability is used. If a mailbox
    // only has "calendar" and email is being connected, that mailbox gets both instead of a second
    // one being added.
    const existing =
      providerMailboxes.find(
        (it) => it.uuid === query.get('reconnect_connection') || it.label === label,
      ) ??
      (query.has('add_account')
        ? null
        : providerMailboxes.find((it) => !it.capabilities.includes(capability)))
    if (existing)
      mailboxes.change(existing.id, {
        status: 'active',
        can_write: true,
        capabilities: ['email', 'calendar'],
      })
    else
      mailboxes.add({
        provider,
        label: label || (provider === 'gmail' ? 'New Gmail' : 'Microsoft'),
        email_address: `new.${provider}@${ACCOUNT.slug}.example`,
        credential_source: query.has('add_account') ? 'connection' : 'company',
        calendars: [{ id: 'main', name: 'Calendar', provider_default: true }],
      })
  }

  // For an integration in ACCOUNTS, removes the provider's mailboxes completely and disconnects
  // its file service. For other mailbox services only the email part is disconnected. For example,
  // "google_calendar" removes the gmail mailboxes and marks "google_drive" as disconnected.
  const disconnectService = (key: string) => {
    const account = ACCOUNTS[key]
    const provider = account?.provider ?? MAILBOX_SERVICES[key]?.provider
    // The filter returns a new array, so removing mailboxes inside the loop doesn't disturb it.
    // Services without a provider match no mailbox here.
    for (const mailbox of mailboxes.all().filter((it) => it.provider === provider))
      if (account) removeMailbox(mailbox)
      else disconnectEmail(mailbox)
    changeService(account?.files ?? key, {
      connection_status: 'disconnected',
      connected_account: null,
    })
    return { success: true, message: `${getService(key).name} is disconnected.` }
  }

  /**
   * Renders a sample of an external service's sign-in page, where users allow or refuse access.
   * Both choices redirect them back to the app with a message.
   */
  const handleServiceSignIn = (
    key: string,
    { path, query }: Pick<Call, 'path' | 'query'>,
    onAllow = () => connectService(key, query),
  ) => {
    const { name } = getService(key)
    // Checked before the answer is handled, so an unacceptable return address throws before
    // anything is connected.
    const back = getReturnUrl(query)
    if (query.get('answer') === 'allow') {
      onAllow()
      return redirectWithMessage(back, 'integration_message', `${name} is connected.`)
    }
    if (query.get('answer') === 'refuse')
      return redirectWithMessage(back, 'integration_error', `${name} was not connected.`)
    const getPermissionAnswerUrl = (value: string) =>
      `${path}?${new URLSearchParams([...query, ['answer', value]])}`.replaceAll('&', '&amp;')
    return renderStandalonePage(
      `Sign in to ${name}`,
      `<p>Quorvin asks for access to your account.</p>
       <p><a href="${getPermissionAnswerUrl('allow')}">Allow</a> · <a href="${getPermissionAnswerUrl('refuse')}">Don’t allow</a></p>`,
    )
  }

  for (const path of ['/settings/integrations/:key/connect', '/integrations/:key/connect'] as const)
    world.on(`GET ${path}`, (call) => handleServiceSignIn(getServiceKeyFromPath(call), call))
  world.on('GET /settings/integrations/gmail/imap', (call) =>
    handleServiceSignIn('gmail', call, () => {
      // If email access was disconnected for a Gmail account, reconnect that account instead of
      // adding another one.
      const isClosed = mailboxes
        .all()
        .some(
          ({ provider, capabilities }) => provider === 'gmail' && !capabilities.includes('email'),
        )
      // Works on a copy, so the call's own query stays as it was. Without `add_account`,
      // connectMailbox can pick a mailbox that lacks the capability.
      const query = new URLSearchParams(call.query)
      if (isClosed) query.delete('add_account')
      connectService('gmail', query)
    }),
  )
  world.on('GET /auth/upwork', (call) => handleServiceSignIn('upwork', call))
  world.on('GET /settings/integrations/microsoft/contacts-connect', (call) =>
    handleServiceSignIn('outlook_email', call, () =>
      changeService('outlook_email', { contacts_access: true }),
    ),
  )
  // Choosing files or a folder has no page of its own here; the request redirects at once with the
  // matching message.
  for (const [name, message] of Object.entries(PICKERS))
    world.on(`GET /settings/integrations/google-drive/${name}`, ({ query }) =>
      redirectWithMessage(getReturnUrl(query), 'integration_message', message),
    )

  // Connects without a sign-in page. PayPal's webhook counts as configured only if the form
  // contained a webhook ID.
  const connectServiceByForm = (key: string, { json }: Pick<Call, 'json'>) => {
    connectService(key)
    if (key === 'paypal' && json()['webhook_id']) changeService(key, { webhook_configured: true })
    return {
      success: true,
      status: 'connected',
      message: `${getService(key).name} is connected.`,
      webhook_path: getService(key)['webhook_url_path'],
    }
  }

  world.on('POST /integrations/:key/connect', (call) =>
    connectServiceByForm(getServiceKeyFromPath(call), call),
  )
  world.on('POST /api/paymo/connect', (call) => connectServiceByForm('paymo', call))

  world.on('GET /settings/integrations/:key/test', (call) => {
    const key = getServiceKeyFromPath(call)
    const { name, connection_error: error } = getService(key)
    if (isConnected(key)) return { status: 'connected', message: `${name} answers.` }
    // Prefers the stored connection error and falls back to a general message.
    return { status: 'error', message: error ?? `${name} needs to be reconnected.` }
  })

  world.on(
    'GET /settings/integrations/:key/disconnect',
    (call) => disconnectService(getServiceKeyFromPath(call)),
    {
      needsToken: true,
    },
  )
  world.on('POST /integrations/:key/disconnect', (call) =>
    disconnectService(getServiceKeyFromPath(call)),
  )
  world.on('POST /auth/upwork/disconnect', () => disconnectService('upwork'))
  world.on('POST /api/paymo/disconnect', () => disconnectService('paymo'))

  /**
   * Ids of requests to disconnect the company's JobNimbus. A second request has to confirm or
   * cancel them.
   */
  const pendingDisconnects = new Set<string>()
  world.on('POST /integrations/jobnimbus/disconnect', ({ json }) => {
    const { confirmed, cancelled, operation_uuid: operation = '' } = json<DisconnectRequest>()
    // The first request changes nothing. It returns a new ID, which the client has to send back
    // together with its decision.
    if (!confirmed && !cancelled) {
      const uuid = randomUUID()
      pendingDisconnects.add(uuid)
      return {
        success: true,
        requires_confirmation: true,
        pending_operation_uuid: uuid,
        thread_id: json()['thread_id'] ?? threads.all()[0]?.id,
        preview: { account_id: ACCOUNT.id },
      }
    }
    // Deleting also tests whether the ID was known, so each one works once, for confirming or for
    // cancelling. Unknown and already used IDs get 409.
    if (!pendingDisconnects.delete(operation)) throw refuse(409, 'This request has expired.')
    return confirmed
      ? disconnectService('jobnimbus')
      : { success: true, cancelled: true, message: 'JobNimbus stays connected.' }
  })

  world.on('POST /integrations/requests', ({ json }) => {
    const { name } = getService(String(json()['integration_key']))
    return { success: true, message: `Your request for ${name} was sent.` }
  })

  for (const [path, key] of Object.entries(TIME_TOOLS))
    world.on(`GET /api/${path}/status`, () => ({
      status: isConnected(key) ? 'connected' : getService(key).connection_status,
      last_synced: getService(key)['last_synced'] ?? null,
      oauth_configured: getService(key)['oauth_configured'] === true,
    }))
}

interface DisconnectRequest {
  confirmed: boolean
  cancelled: boolean
  operation_uuid: string
}

/**
 * Shared by the three Microsoft entries below, so disconnecting any of them has the same effect on
 * mailboxes and files.
 */
const MICROSOFT = { provider: 'outlook', files: 'onedrive' }

/**
 * Integrations that share one account. Disconnecting one of them disconnects the email, calendars
 * and files of this account. All other services are disconnected separately.
 */
const ACCOUNTS: Record<string, { provider: string; files: string }> = {
  google_calendar: { provider: 'gmail', files: 'google_drive' },
  outlook_email: MICROSOFT,
  outlook_calendar: MICROSOFT,
  onedrive: MICROSOFT,
}

/**
 * Maps the part of the status address between "/api/" and "/status" to the key of the integration.
 */
const TIME_TOOLS = { 'integrations/harvest': 'harvest', upwork: 'upwork', paymo: 'paymo' }

const PICKERS = {
  'pick-files': 'Quorvin can read the files you chose.',
  'pick-folder': 'Quorvin can work in the folder you chose.',
}

/**
 * Returns the key of an integration from the URL, which contains "google-calendar" for
 * `google_calendar`.
 */
const getServiceKeyFromPath = ({ params }: Call<'key'>) => params.key.replaceAll('-', '_')

/**
 * Decides where the user lands after signing in. Without a return path this is the chat with a
 * panel open: the profile if an account was being added, otherwise the integrations.
 */
function getReturnUrl(query: URLSearchParams): URL {
  const first = query.has('add_account') ? 'openProfile' : 'openIntegrations'
  const returnPath = query.get('return_path') ?? `/v2/chat?${first}=1`
  // Relative paths are resolved against HOME, while a full address keeps its own origin and fails
  // the next check. Text that can't be parsed gives null and ends in the same 422 instead of an
  // unhandled exception.
  const address = URL.canParse(returnPath, HOME) ? new URL(returnPath, HOME) : null
  if (address?.origin !== HOME) throw refuse(422, 'This address isn’t part of Quorvin.')
  return address
}

/**
 * Used only to resolve and compare addresses. It never reaches the browser, because redirects
 * contain just the path and query.
 */
const HOME = 'http://local'

function redirectWithMessage(
  { pathname, searchParams }: URL,
  parameter: string,
  message: string,
): Response {
  // Replaces an earlier message of the same name, so repeated sign-ins don't pile up parameters.
  // "/v2/chat?openProfile=1" becomes "/v2/chat?openProfile=1&integration_message=…", with the text
  // URL-encoded.
  searchParams.set(parameter, message)
  return new Response(null, { status: 302, headers: { Location: `${pathname}?${searchParams}` } })
}
