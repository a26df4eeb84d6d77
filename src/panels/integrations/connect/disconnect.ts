import { confirmAction, createConfirmIfPanelStillVisible } from '../../../kit/ui/index.ts'
import { createHttpClient } from '../../../lib/http.ts'
import { createUuid } from '../../../lib/ids.ts'
import { id, optional, object, text, textId } from '../../../lib/read.ts'
import type { Integration } from '../catalogue.ts'
import { getDisconnectRequest } from '../providers.ts'

const readMessage = object({ message: text })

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

/** Disconnects a service, and returns a message about it. */
export async function disconnectIntegration(
  integration: Integration,
  accountId: string | undefined,
): Promise<string> {
  const { key, name } = integration
  if (needsTwoStepDisconnect(integration)) return disconnectJobNimbus(name, accountId)
  const { method, path } = getDisconnectRequest(key)
  const { message } = await requestDisconnect(path, { method, isWrite: true, read: readMessage })
  return message || `${name} disconnected`
}

const readPreparedDisconnect = object({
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
  const confirmIfPanelStillVisible = createConfirmIfPanelStillVisible()
  const prepared = await requestDisconnect(path, {
    method: 'POST',
    read: readPreparedDisconnect,
    json: {
      confirmed: false,
      thread_id: null,
      client_request_id: createJobNimbusDisconnectId('preview'),
    },
    fallbackMessage: 'Disconnect confirmation could not be staged',
    isSuccess: ({ requires_confirmation: isAsked }) => isAsked === true,
  })
  const threadId = prepared.thread_id
  if (!threadId)
    throw new Error('Disconnect confirmation was not bound to an exact conversation scope')

  const account = prepared.preview.account_id || accountId || 'current'
  const isConfirmed = confirmIfPanelStillVisible(
    `Disconnect JobNimbus for Quorvin account ${account}? This removes the shared account-level JobNimbus credentials.`,
  )
  const { message } = await requestDisconnect(path, {
    method: 'POST',
    read: readMessage,
    json: {
      confirmed: isConfirmed,
      cancelled: !isConfirmed,
      operation_uuid: prepared.pending_operation_uuid,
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
