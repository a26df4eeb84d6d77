import { RequestError } from '../../../lib/http.ts'
import { isObjectWithFields, toTextOrEmpty } from '../../../lib/read.ts'

/**
 * Names of the errors for messages that couldn't be sent. "Admission" is the service's check whether
 * it accepts a message.
 */
export type SendErrorName =
  | 'AttachmentAdmissionError'
  | 'FollowupAdmissionError'
  | 'RequestTimeoutError'
  | 'ServerResponseError'
  | 'StoppedError'
  | 'UnsavedModelError'

/**
 * Whether the user sees the message of this error. For all other errors, a general text is
 * displayed.
 */
export const canShowErrorToUser = ({ name }: Error): boolean => SHOWN_TO_USER.includes(name)

const SHOWN_TO_USER = [
  'AttachmentAdmissionError',
  'FollowupAdmissionError',
  'StoppedError',
  'UnsavedModelError',
]

const ATTACHMENT_SENTENCES = new Map([
  [
    'attachment_processing_pending',
    'Your file is still being prepared. Wait for processing to finish, then retry in this conversation.',
  ],
  [
    'attachment_processing_failed',
    'Your file could not finish processing. Retry the file preparation before asking Quorvin to read it.',
  ],
  ['attachment_not_found', 'The selected attachment is unavailable. Choose the file again.'],
])

// These are the exact messages of the service. They are recognized by their text, and displayed.
export const ALREADY_STARTED =
  'This request already started. Reopen the conversation to recover its response.'

const FOLLOWUP_SENTENCES = [
  ALREADY_STARTED,
  'Another response is still running. Wait for it or stop it before starting a new request.',
]

/** Whether the service has rejected a message because it had already received it. */
export const isDuplicateMessageError = (cause: unknown): boolean =>
  toNamedError(cause).message === ALREADY_STARTED

/** Whether the service has responded that the request took too long. */
export const isTimeoutError = (cause: unknown): boolean =>
  toNamedError(cause).name === 'RequestTimeoutError'

/**
 * Names the reason why the service has rejected a message. Other errors, such as a lost connection,
 * are returned unchanged.
 */
export function toNamedError(cause: unknown): Error {
  if (cause instanceof RequestError && cause.kind === 'http')
    return chatAdmissionError(cause.status, cause.body)
  return cause instanceof Error ? cause : new Error(String(cause))
}

/** Creates the error for a rejected message from the status and body of the response. */
export function chatAdmissionError(status: number, body: unknown): Error {
  const { reason, message } = isObjectWithFields(body) ? body : {}
  const attachment = ATTACHMENT_SENTENCES.get(toTextOrEmpty(reason))
  if (attachment && (status === 404 || status === 409))
    return createSendError('AttachmentAdmissionError', attachment)
  if (status === 409 && FOLLOWUP_SENTENCES.includes(toTextOrEmpty(message)))
    return createSendError('FollowupAdmissionError', toTextOrEmpty(message))
  const isTimeout = status === 408 || status === 504
  return createSendError(
    isTimeout ? 'RequestTimeoutError' : 'ServerResponseError',
    `Server error ${status}`,
  )
}

export function createSendError(name: SendErrorName, message: string): Error {
  const error = new Error(message)
  error.name = name
  return error
}
