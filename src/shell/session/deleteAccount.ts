import { getResponseErrorText } from '../../lib/errorResponses.ts'
import { device } from '../device/native.ts'
import { mobileFetch } from '../requests/mobileFetch.ts'

const DELETION_FAILED = 'Quorvin could not start account deletion.'

type ResponseBody = Record<string, unknown>

/**
 * Requests the deletion of the account with all its users if `scope` is "account", or only of this
 * user if it is "user".
 */
export async function deleteAccount(
  password: string,
  reason = '',
  scope = 'user',
): Promise<ResponseBody> {
  const response = await mobileFetch('/api/mobile/account', {
    method: 'DELETE',
    json: { password, confirmation: 'DELETE', reason, scope },
  }).catch(() => null)
  const responseBody = ((await response?.json().catch(() => null)) ?? {}) as ResponseBody
  if (!response?.ok)
    throw new Error(getResponseErrorText(responseBody, ['error', 'message']) ?? DELETION_FAILED)
  // If the response doesn't say whether the user has lost access, assume so if the whole account is
  // deleted.
  const hasLostAccess = responseBody['access_disabled'] ?? scope === 'account'
  if (hasLostAccess) await device.secrets.remove('access_token')
  return responseBody
}
