import { confirmAction, createConfirmIfPanelStillVisible } from '../../../kit/ui/index.ts'
import { createHttpClient, RequestError } from '../../../lib/http.ts'
import { createUuid } from '../../../lib/ids.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { id, optional, object, text, textId, type Read } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { isFinanceService, type Integration } from '../catalogue.ts'
import { getDisconnectRequest, getIntegrationRequestPath } from '../providers.ts'
import { explainProviderKeyError } from './keyErrors.ts'

export interface TestResult {
  isOk: boolean
  text: string
}

const readMessage = object({ message: text })

const requestTest = createHttpClient({
  errorMessageSources: ['message'],
  fallbackMessage: 'Connection needs attention.',
})

/**
 * Tests the connection of a service. Never throws: if the test couldn't run, the result says so.
 */
export async function testConnection(integrationKey: string): Promise<TestResult> {
  try {
    const response = await requestTest(getIntegrationRequestPath(integrationKey, 'test'), {
      read: object({ message: text, status: text }),
    })
    const isOk = response.status === 'connected'
    const defaultText = isOk ? 'Connection confirmed.' : 'Connection needs attention.'
    return { isOk, text: response.message || defaultText }
  } catch (failure) {
    const hasResponse = failure instanceof RequestError && failure.body !== null
    return { isOk: false, text: hasResponse ? failure.message : TEST_FAILED }
  }
}

const TEST_FAILED = 'Quorvin could not complete the connection test. Try again before reconnecting.'

const requestChange = createHttpClient({
  errorMessageSources: ['firstFieldError', 'error', 'message'],
  fallbackMessage: 'Connection failed',
  isSuccess: ({ success }) => success === true,
})

/**
 * Timeout for connecting a service. It's long, because our service checks the connection with the
 * provider before it saves anything.
 */
const CONNECT_TIMEOUT_MS = 90_000

const idempotentJobNimbusRequest = createIdempotentClient(requestChange, 'client_request_id')

const readConnectResponse = object({ message: text, webhook_path: text })

export type ConnectResponse = Read<typeof readConnectResponse>

/**
 * Connects a service with the data from a form. If a key is rejected, the error contains advice.
 */
export async function connectIntegrationWithFormValues(
  integration: Integration,
  values: Record<string, string>,
): Promise<ConnectResponse> {
  const { key } = integration
  const path = key === 'paymo' ? '/api/paymo/connect' : `/integrations/${key}/connect`
  const callOptions = { json: values, timeoutMs: CONNECT_TIMEOUT_MS, read: readConnectResponse }
  if (key === 'jobnimbus')
    return idempotentJobNimbusRequest.update(path, {
      ...callOptions,
      formatId: (id) => `jn-panel-connect-${id}`,
    })
  try {
    return await requestChange(path, { method: 'POST', ...callOptions })
  } catch (failure) {
    // Only replace the error with advice if there was a response. The advice says that the key
    // wasn't saved, which is uncertain without a response.
    const hasResponse = failure instanceof RequestError && failure.body !== null
    if (!isFinanceService(integration) || !hasResponse) throw failure
    throw new Error(explainProviderKeyError(key, getErrorMessage(failure)), { cause: failure })
  }
}

const idempotentRequest = createIdempotentClient(requestChange)

export const requestNewIntegration = (key: string, values: object) =>
  idempotentRequest.create('/integrations/requests', {
    read: readMessage,
    json: { integration_key: key, ...values },
    fallbackMessage: 'Request failed',
  })

const requestDisconnect = createHttpClient({
  errorMessageSources: ['error', 'message'],
  fallbackMessage: 'Disconnect failed',
  isSuccess: ({ success }) => success,
})

const MICROSOFT_QUESTION =
  'Disconnect Microsoft? This removes Outlook Email, Outlook Calendar, and OneDrive access for this account.'

/**
 * Questions before disconnecting. Some services share an account, so the question mentions what
 * else is disconnected.
 */
const DISCONNECT_QUESTIONS: Record<string, string> = {
  outlook_email: MICROSOFT_QUESTION,
  outlook_calendar: MICROSOFT_QUESTION,
  onedrive: MICROSOFT_QUESTION,
  google_calendar:
    'Disconnect Google Calendar? This removes Gmail, Google Calendar, and Google Drive access for this Google account.',
}

/**
 * Returns whether disconnecting this service takes two requests, with a confirmation by the user in
 * between.
 */
export const needsTwoStepDisconnect = ({ key }: Integration): boolean => key === 'jobnimbus'

/** Asks the user before a service is disconnected with a single request. */
export const confirmDisconnect = ({ key, name }: Integration): boolean =>
  confirmAction(DISCONNECT_QUESTIONS[key] ?? `Disconnect ${name}?`)

export async function disconnectIntegration(
  integration: Integration,
  accountId: string | undefined,
): Promise<string> {
  const { key, name } = integration
  if (needsTwoStepDisconnect(integration)) return disconnectJobNimbus(name, accountId)
  const { method, path } = getDisconnectRequest(key)
  return (
    (await requestDisconnect(path, { method, isWrite: true, read: readMessage })).message ||
    `${name} disconnected`
  )
}

const readStaged = object({
  pending_operation_uuid: textId,
  thread_id: optional(id),
  preview: object({ account_id: text }),
})

/**
 * Disconnects JobNimbus in two steps: our service first prepares the disconnection, then this
 * function asks the user to confirm it and sends the answer.
 */
async function disconnectJobNimbus(name: string, accountId = ''): Promise<string> {
  const { path } = getDisconnectRequest('jobnimbus')
  const confirmLater = createConfirmIfPanelStillVisible()
  const staged = await requestDisconnect(path, {
    method: 'POST',
    read: readStaged,
    json: {
      confirmed: false,
      thread_id: null,
      client_request_id: createJobNimbusDisconnectId('preview'),
    },
    fallbackMessage: 'Disconnect confirmation could not be staged',
    isSuccess: ({ requires_confirmation: isAsked }) => isAsked === true,
  })
  const threadId = staged.thread_id
  if (!threadId)
    throw new Error('Disconnect confirmation was not bound to an exact conversation scope')

  const account = staged.preview.account_id || accountId || 'current'
  const isConfirmed = confirmLater(
    `Disconnect JobNimbus for Quorvin account ${account}? This removes the shared account-level JobNimbus credentials.`,
  )
  const { message } = await requestDisconnect(path, {
    method: 'POST',
    read: readMessage,
    json: {
      confirmed: isConfirmed,
      cancelled: !isConfirmed,
      operation_uuid: staged.pending_operation_uuid,
      thread_id: threadId,
      client_request_id: createJobNimbusDisconnectId(isConfirmed ? 'confirm' : 'cancel'),
    },
    ...(!isConfirmed && {
      fallbackMessage: 'Disconnect cancellation could not be recorded',
      isSuccess: ({ cancelled }) => cancelled,
    }),
  })
  return message || (isConfirmed ? `${name} disconnected` : 'JobNimbus disconnect cancelled')
}

const createJobNimbusDisconnectId = (step: string) => `jn-panel-disconnect-${step}-${createUuid()}`
