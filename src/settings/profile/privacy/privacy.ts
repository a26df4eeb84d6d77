import { createHttpClient, type CallOptions } from '../../../lib/http.ts'
import { anyId, flag, id, list, optional, type Read, object, text } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { getNativeBridge } from '../../../lib/session.ts'
import { path } from '../../../lib/urls.ts'

/**
 * A user's request to remove their account. Its texts and times are shown as the service sends
 * them.
 */
const readPrivacyRequest = object({
  id: anyId,
  /** What should be removed, for example "company_removal". */
  scope: text,
  status: text,
  due_at: text,
  review_notes: text,
})

export type PrivacyRequest = Read<typeof readPrivacyRequest>

const readOptions = object({
  /** True if the user owns the account. All other accounts are managed by a company. */
  account_owner: flag,
  teams: flag,
  can_manage_company_requests: flag,
  /** The user's own requests to remove their account. */
  requests: list(readPrivacyRequest),
})

export type PrivacyOptions = Read<typeof readOptions>

const readMemberRemovalRequest = object({
  id: anyId,
  email: text,
  user_id: text,
  created_at: text,
  due_at: text,
  details: text,
})

export type MemberRemovalRequest = Read<typeof readMemberRemovalRequest>

const readBlocks = object({ people: list(object({ id, name: text })), blocked_ids: list(id) })

const request = createHttpClient({
  errorMessageSources: ['allFieldErrors', 'message', 'error'],
  fallbackMessage: 'Please try again.',
})

type Signal = CallOptions['signal']

export const loadPrivacyOptions = (signal: Signal) =>
  request('/api/privacy/options', { signal, read: readOptions })

export const loadBlockedUsers = (signal: Signal) =>
  request('/api/safety/blocks', { signal, read: readBlocks })

export async function loadMemberRemovalRequests(signal: Signal) {
  const { requests } = await request('/api/privacy/company-requests', {
    signal,
    read: object({ requests: list(readMemberRemovalRequest) }),
  })
  return requests
}

export const setUserBlocked = (userId: number, blocked: boolean) =>
  request('/api/safety/blocks', { method: 'POST', json: { user_id: userId, blocked } })

const idempotentRequest = createIdempotentClient(request)

/**
 * Saves an administrator's answer to a user who wants to be removed. The service also sends an
 * email, so a retry must not count as a second answer.
 */
export const answerMemberRemovalRequest = (requestId: MemberRemovalRequest['id'], notes: string) =>
  idempotentRequest.create(path`/api/privacy/company-requests/${requestId}/review`, {
    json: { notes },
    read: object({ message: text }),
  })

export interface Removal {
  password: string
  confirmation: string
  reason: string
  scope: 'account' | 'user'
}

const readRemoval = object({ message: text, access_disabled: optional(flag) })

type RemovalResponse = Read<typeof readRemoval>

/**
 * Sends the request to remove the account or the user. In the phone app, the native shell sends it,
 * and also deletes its stored access token if the user can no longer sign in.
 */
export async function requestAccountRemoval(removal: Removal): Promise<RemovalResponse> {
  const { password, reason, scope } = removal
  const bridge = getNativeBridge()
  if (bridge) return readRemoval(await bridge.deleteAccount(password, reason, scope))
  return idempotentRequest.update('/api/privacy/account', {
    read: readRemoval,
    method: 'DELETE',
    treats404AsSuccess: false,
    json: removal,
    identity: [reason, scope],
  })
}

/**
 * Returns whether the user has lost access after requesting a removal. If the response doesn't say,
 * assumes so for owners, because they remove the whole account.
 */
export const hasUserLostAccess = ({ access_disabled }: RemovalResponse, scope: Removal['scope']) =>
  access_disabled ?? scope === 'account'

export const replaceUnderscores = (key: string) => key.replaceAll('_', ' ')
