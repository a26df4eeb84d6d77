import { getResponseErrorText } from '../../../lib/errorResponses.ts'
import { RequestError } from '../../../lib/http.ts'
import { parseNumericId, toObjectOrEmpty } from '../../../lib/read.ts'
import { createRetryIdStore, getRequestIdHeader } from '../../../lib/retryIds.ts'
import { requestCompanies } from '../companyRequests.ts'
import { buildCompanyProfileRequestBody, type ProfileValues, type SharedValues } from './profile.ts'
import { PROFILE_ERROR_MESSAGES } from './saveProfile.ts'

const retryIds = createRetryIdStore({ storageKey: 'qv_new_companies' })

/** Creates a company and returns its id. */
export async function createCompany(
  values: ProfileValues,
  originalValues: SharedValues,
  changes: Partial<ProfileValues>,
  isOwnCompany: boolean,
): Promise<number> {
  const { status, is_internal, users, staff_users } = values
  // A new company has no stored profile to merge the changes into. Start with the fields that have
  // to be sent even if the user hasn't changed them.
  const initialProfile = { status, is_internal, users, staff_users }
  const body = {
    ...buildCompanyProfileRequestBody(initialProfile, originalValues, changes),
    company_name: values.company_name.trim(),
    ...(isOwnCompany && { creation_context: 'my_company' }),
  }
  return retryIds.sendCreation(body, async (requestId) => {
    const response = await requestCompanies('/api/companies/with-profile', {
      ...PROFILE_ERROR_MESSAGES,
      method: 'POST',
      headers: getRequestIdHeader(requestId),
      json: body,
      read: 'response',
    })
    return readCreatedCompanyId(response)
  })
}

/** Returns the id of the new company. Throws an error if the response doesn't confirm it. */
async function readCreatedCompanyId(response: Response): Promise<number> {
  const result = toObjectOrEmpty(await response.json().catch(() => null))
  const newId = parseNumericId(result['id'])
  const companyId = parseNumericId(toObjectOrEmpty(result['company'])['id'])
  if (response.status === 201 && newId && newId === companyId) return newId
  const reason = getResponseErrorText(result, PROFILE_ERROR_MESSAGES.errorMessageSources)
  if (reason) throw new RequestError(reason, 'refused', response.status, result)
  // The company may have been created even though the response doesn't confirm it. Clicking again
  // repeats the same request, so that no second company is created.
  throw new Error(PROFILE_ERROR_MESSAGES.fallbackMessage)
}
