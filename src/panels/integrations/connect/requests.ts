import { createHttpClient, RequestError } from '../../../lib/http.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { object, text, type Read } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { isFinanceService, type Integration } from '../catalogue.ts'
import { getIntegrationRequestPath } from '../providers.ts'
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
