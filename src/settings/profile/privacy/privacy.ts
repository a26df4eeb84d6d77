import { createClient, type CallOptions } from '../../../lib/http.ts'
import { createOnce } from '../../../lib/retryIds.ts'
import { nativeBridge } from '../../../lib/session.ts'
import { path } from '../../../lib/urls.ts'

export interface PrivacyOptions {
  /** The user owns the whole account; otherwise a company manages it. */
  account_owner?: boolean
  teams?: boolean
  can_manage_company_requests?: boolean
  /** The user's own. */
  requests?: readonly PrivacyRequest[]
}

export interface PrivacyRequest {
  id: number
  /** "company_removal" or another word. */
  scope: string
  status: string
  /** In the service's own words. */
  due_at: string
  review_notes?: string | null
}

export interface CompanyRequest {
  id: number
  email: string
  user_id: number
  created_at: string
  due_at: string
  details?: string | null
}

export interface SafetyBlocks {
  people?: readonly { id: number | string; name: string }[]
  blocked_ids?: readonly (number | string)[]
}

const request = createClient({
  errors: ['allFields', 'message', 'error'],
  fallback: 'Please try again.',
})

type Signal = CallOptions['signal']

export const loadPrivacyOptions = (signal: Signal) =>
  request<PrivacyOptions>('/api/privacy/options', { signal })

export const loadBlocks = (signal: Signal) =>
  request<SafetyBlocks>('/api/safety/blocks', { signal })

export const loadCompanyRequests = async (signal: Signal) =>
  (
    await request<{ requests?: readonly CompanyRequest[] }>('/api/privacy/company-requests', {
      signal,
    })
  ).requests ?? []

export const block = (userId: number, blocked: boolean) =>
  request('/api/safety/blocks', { method: 'POST', json: { user_id: userId, blocked } })

const once = createOnce(request)

/** It sends a mail, so a repetition has to be known as one. */
export const reviewCompanyRequest = (id: number, notes: string) =>
  once<{ message?: string }>(path`/api/privacy/company-requests/${id}/review`, { json: { notes } })

export interface Removal {
  password: string
  confirmation: string
  reason: string
  scope: 'account' | 'user'
}

export interface RemovalAnswer {
  message?: string
  access_disabled?: boolean
}

/** In the phone app the shell asks, and forgets its session when the access has ended. */
export const requestRemoval = (removal: Removal): Promise<RemovalAnswer> => {
  const { password, reason, scope } = removal
  const bridge = nativeBridge()
  if (bridge) return bridge.deleteAccount(password, reason, scope)
  return once('/api/privacy/account', {
    method: 'DELETE',
    goneIsDone: false,
    json: removal,
    about: [reason, scope],
  })
}

/** Owners lose their access unless the answer says otherwise. */
export const hasLostAccess = ({ access_disabled: lost }: RemovalAnswer, scope: Removal['scope']) =>
  lost ?? scope === 'account'

export const inWords = (key: string) => key.replaceAll('_', ' ')
