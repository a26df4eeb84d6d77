import { confirmAction, createLateQuestion } from '../../../kit/ui/index.ts'
import { createClient, RequestError } from '../../../lib/http.ts'
import { uuid } from '../../../lib/ids.ts'
import { messageOf } from '../../../lib/messageOf.ts'
import { id, maybe, record, text, textId, type Read } from '../../../lib/read.ts'
import { createOnce } from '../../../lib/retryIds.ts'
import { isFinance, type Integration } from '../catalogue.ts'
import { disconnectionOf, settingsPath } from '../providers.ts'
import { explainProviderKeyError } from './keyErrors.ts'

export interface TestResult {
  isOk: boolean
  text: string
}

const readSaid = record({ message: text })

const test = createClient({ errors: ['message'], fallback: 'Connection needs attention.' })

/** Never throws. If the test couldn't run, the result says so. */
export async function testConnection(key: string): Promise<TestResult> {
  try {
    const answer = await test(settingsPath(key, 'test'), {
      read: record({ message: text, status: text }),
    })
    const isOk = answer.status === 'connected'
    const usual = isOk ? 'Connection confirmed.' : 'Connection needs attention.'
    return { isOk, text: answer.message || usual }
  } catch (failure) {
    const isAnswer = failure instanceof RequestError && failure.body !== null
    return { isOk: false, text: isAnswer ? failure.message : UNTRIED }
  }
}

const UNTRIED = 'Quorvin could not complete the connection test. Try again before reconnecting.'

const write = createClient({
  errors: ['fields', 'error', 'message'],
  fallback: 'Connection failed',
  accept: ({ success }) => success === true,
})

/**
 * The service checks the connection with the provider before it saves anything, which takes a
 * while.
 */
const CHECKING_MS = 90_000

const once = createOnce(write, 'client_request_id')

const readConnectAnswer = record({ message: text, webhook_path: text })

export type ConnectAnswer = Read<typeof readConnectAnswer>

/**
 * Connects a service with the data from a form. If a key is rejected, the error contains advice.
 */
export async function connectByForm(
  integration: Integration,
  values: Record<string, string>,
): Promise<ConnectAnswer> {
  const { key } = integration
  const path = key === 'paymo' ? '/api/paymo/connect' : `/integrations/${key}/connect`
  const call = { json: values, timeoutMs: CHECKING_MS, read: readConnectAnswer }
  if (key === 'jobnimbus')
    return once.set(path, { ...call, idAs: (id) => `jn-panel-connect-${id}` })
  try {
    return await write(path, { method: 'POST', ...call })
  } catch (failure) {
    // The advice says that nothing was saved, which is only certain after a response.
    const isAnswer = failure instanceof RequestError && failure.body !== null
    if (!isFinance(integration) || !isAnswer) throw failure
    throw new Error(explainProviderKeyError(key, messageOf(failure)), { cause: failure })
  }
}

const onceAsked = createOnce(write)

export const requestIntegration = (key: string, values: object) =>
  onceAsked.add('/integrations/requests', {
    read: readSaid,
    json: { integration_key: key, ...values },
    fallback: 'Request failed',
  })

const end = createClient({
  errors: ['error', 'message'],
  fallback: 'Disconnect failed',
  accept: ({ success }) => success,
})

const MICROSOFT =
  'Disconnect Microsoft? This removes Outlook Email, Outlook Calendar, and OneDrive access for this account.'

/** Some services share an account, so the question mentions what else is disconnected. */
const QUESTIONS: Record<string, string> = {
  outlook_email: MICROSOFT,
  outlook_calendar: MICROSOFT,
  onedrive: MICROSOFT,
  google_calendar:
    'Disconnect Google Calendar? This removes Gmail, Google Calendar, and Google Drive access for this Google account.',
}

/** Returns whether the service sends its own question before it disconnects. */
export const asksLater = ({ key }: Integration): boolean => key === 'jobnimbus'

export const confirmDisconnect = (integration: Integration): boolean =>
  asksLater(integration) ||
  confirmAction(QUESTIONS[integration.key] ?? `Disconnect ${integration.name}?`)

export async function disconnect(
  integration: Integration,
  accountId: string | undefined,
): Promise<string> {
  const { key, name } = integration
  if (asksLater(integration)) return disconnectJobNimbus(name, accountId)
  const { method, path } = disconnectionOf(key)
  return (
    (await end(path, { method, isWrite: true, read: readSaid })).message || `${name} disconnected`
  )
}

const readStaged = record({
  pending_operation_uuid: textId,
  thread_id: maybe(id),
  preview: record({ account_id: text }),
})

/**
 * The service prepares the disconnection as a question in a conversation, which is answered here.
 */
async function disconnectJobNimbus(name: string, accountId = ''): Promise<string> {
  const { path } = disconnectionOf('jobnimbus')
  const confirmLater = createLateQuestion()
  const staged = await end(path, {
    method: 'POST',
    read: readStaged,
    json: { confirmed: false, thread_id: null, client_request_id: requestId('preview') },
    fallback: 'Disconnect confirmation could not be staged',
    accept: ({ requires_confirmation: isAsked }) => isAsked === true,
  })
  const threadId = staged.thread_id
  if (!threadId)
    throw new Error('Disconnect confirmation was not bound to an exact conversation scope')

  const account = staged.preview.account_id || accountId || 'current'
  const isWanted = confirmLater(
    `Disconnect JobNimbus for Quorvin account ${account}? This removes the shared account-level JobNimbus credentials.`,
  )
  const { message } = await end(path, {
    method: 'POST',
    read: readSaid,
    json: {
      confirmed: isWanted,
      cancelled: !isWanted,
      operation_uuid: staged.pending_operation_uuid,
      thread_id: threadId,
      client_request_id: requestId(isWanted ? 'confirm' : 'cancel'),
    },
    ...(!isWanted && {
      fallback: 'Disconnect cancellation could not be recorded',
      accept: ({ cancelled }) => cancelled,
    }),
  })
  return message || (isWanted ? `${name} disconnected` : 'JobNimbus disconnect cancelled')
}

const requestId = (step: string) => `jn-panel-disconnect-${step}-${uuid()}`
