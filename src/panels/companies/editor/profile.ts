import { createNotesConflictCheck } from '../../../kit/data/createNotesConflictCheck.ts'
import { mergeSelectionWithLatest } from '../../../kit/data/mergeSelectionWithLatest.ts'
import { patchLatestRecord } from '../../../kit/data/patchLatestRecord.ts'
import { RequestError } from '../../../lib/http.ts'
import { getResponseErrorText } from '../../../lib/errorResponses.ts'
import {
  toObjectOrEmpty,
  id,
  parseNumericId,
  list,
  toTextOrEmpty,
  type Fields,
} from '../../../lib/read.ts'
import { createRetryIdStore, getRequestIdHeader } from '../../../lib/retryIds.ts'
import { BUSINESS_WEEKDAYS } from '../../../lib/time.ts'
import { path } from '../../../lib/urls.ts'
import {
  requestCompanies,
  loadCompanyWithAssignedUsers,
  readCompany,
  parseBusinessHours,
  fillMissingBusinessHours,
  type Company,
  type CompanyDetail,
  type WeekOfHours,
} from '../company.ts'

/**
 * Values of a company's profile form: the fields of the company, its opening hours and its people.
 */
export interface ProfileValues extends Company {
  hours: WeekOfHours
  /**
   * Ids of the client users who belong to the company. `staff_users` are the employees who are
   * assigned to it.
   */
  users: number[]
  staff_users: number[]
}

export const getCompanyProfileValues = (detail: CompanyDetail): ProfileValues => ({
  ...detail.company,
  hours: fillMissingBusinessHours(parseBusinessHours(detail.company.business_hours)),
  users: detail.assigned_user_ids,
  staff_users: detail.assigned_staff_ids,
})

/**
 * Fields of a company's profile that several people may edit at the same time. Their changes must
 * be merged or checked for conflicts.
 */
export type SharedValues = Pick<
  ProfileValues,
  'hours' | 'users' | 'staff_users' | 'staff_notes' | 'admin_notes'
>

export const getSharedValues = (values: ProfileValues): SharedValues => ({
  hours: values.hours,
  users: values.users,
  staff_users: values.staff_users,
  staff_notes: values.staff_notes,
  admin_notes: values.admin_notes,
})

/**
 * Creates the functions that check whether a colleague has changed a company's notes in the
 * meantime. Each notes field has its own check, because one save can write both fields.
 */
export const createNotesConflictChecks = () => ({
  staff_notes: createNotesConflictCheck(),
  admin_notes: createNotesConflictCheck(),
})

/**
 * Returns the complete company record to save: the latest stored version with the user's changes.
 * `originalValues` contains the values from when the user started editing.
 */
export function buildCompanyProfileRequestBody(
  latestProfile: Fields,
  originalValues: SharedValues,
  { hours, users, staff_users, ...otherChanges }: Partial<ProfileValues>,
): Fields {
  const latestHours = fillMissingBusinessHours(
    parseBusinessHours(toTextOrEmpty(latestProfile['business_hours'])),
  )
  const body: Fields = { ...latestProfile, ...otherChanges }
  return {
    ...body,
    is_internal: body['is_internal'] ? 1 : 0,
    business_hours: JSON.stringify(
      hours ? mergeBusinessHours(latestHours, originalValues.hours, hours) : latestHours,
    ),
    ...(users && {
      users: mergeSelectionWithLatest(
        list(id)(latestProfile['users']),
        originalValues.users,
        users,
      ),
    }),
    ...(staff_users && {
      staff_users: mergeSelectionWithLatest(
        list(id)(latestProfile['staff_users']),
        originalValues.staff_users,
        staff_users,
      ),
    }),
  }
}

/** Applies the opening and closing times that the user has changed to the latest stored ones. */
function mergeBusinessHours(
  latestHours: WeekOfHours,
  originalHours: WeekOfHours,
  editedHours: WeekOfHours,
): WeekOfHours {
  const days = BUSINESS_WEEKDAYS.map(({ key }) => {
    const changes = Object.entries(editedHours[key]).filter(
      ([name, value]) => value !== originalHours[key][name as keyof WeekOfHours['mon']],
    )
    return [key, { ...latestHours[key], ...Object.fromEntries(changes) }]
  })
  return Object.fromEntries(days) as WeekOfHours
}

const UNCONFIRMED =
  'Quorvin could not confirm the save. Reopen the company list to check before retrying.'
const PROFILE_WORDING = {
  errorMessageSources: ['firstFieldError', 'error'],
  fallbackMessage: UNCONFIRMED,
  unreachable:
    'The connection ended before Quorvin confirmed the save. Check Company Manager before retrying.',
} as const

const postCompanyProfile = (id: number, body: Fields) =>
  requestCompanies(path`/api/companies/${id}/profile-json`, {
    ...PROFILE_WORDING,
    method: 'POST',
    json: body,
    isSuccess: ({ success }) => success === true,
  })

/**
 * Saves the user's changes to a company's profile. They are applied to the latest record, because
 * colleagues may have changed it. Returns the saved profile.
 */
export async function saveProfile(
  profile: ProfileValues,
  originalValues: SharedValues,
  changes: Partial<ProfileValues>,
  notesConflictChecks: ReturnType<typeof createNotesConflictChecks>,
): Promise<ProfileValues> {
  const latestProfile = await loadCompanyWithAssignedUsers(profile.id)
  throwIfNotesConflict(latestProfile, originalValues, changes, notesConflictChecks)
  const body = buildCompanyProfileRequestBody(latestProfile, originalValues, changes)
  await postCompanyProfile(profile.id, body)
  return {
    ...profile,
    ...readCompany(body),
    hours: fillMissingBusinessHours(parseBusinessHours(toTextOrEmpty(body['business_hours']))),
    users: list(id)(body['users']),
    staff_users: list(id)(body['staff_users']),
  }
}

/** Throws if both the user and a colleague have changed the same notes. */
function throwIfNotesConflict(
  latestProfile: Fields,
  originalValues: SharedValues,
  changes: Partial<ProfileValues>,
  notesConflictChecks: ReturnType<typeof createNotesConflictChecks>,
): void {
  for (const name of ['staff_notes', 'admin_notes'] as const) {
    const newNotes = changes[name]
    if (newNotes === undefined) continue
    const latestNotes = toTextOrEmpty(latestProfile[name])
    notesConflictChecks[name](latestNotes, newNotes, originalValues[name])
  }
}

/** Changes single fields of a company. */
export const changeCompanyFields = (companyId: number, changes: Partial<Company>) =>
  patchLatestRecord(
    () => loadCompanyWithAssignedUsers(companyId),
    changes,
    (company) => postCompanyProfile(companyId, company),
  )

const retryIds = createRetryIdStore({ storageKey: 'qv_new_companies' })

/** Creates a company and returns its id. */
export async function createCompany(
  values: ProfileValues,
  originalValues: SharedValues,
  changes: Partial<ProfileValues>,
  isOwnCompany: boolean,
): Promise<number> {
  const { status, is_internal, users, staff_users } = values
  // A new company has no stored profile to merge the changes into. Start with the fields that have to
  // be sent even if the user hasn't changed them.
  const initialProfile = { status, is_internal, users, staff_users }
  const body = {
    ...buildCompanyProfileRequestBody(initialProfile, originalValues, changes),
    company_name: values.company_name.trim(),
    ...(isOwnCompany && { creation_context: 'my_company' }),
  }
  return retryIds.sendCreation(body, async (requestId) => {
    const response = await requestCompanies('/api/companies/with-profile', {
      ...PROFILE_WORDING,
      method: 'POST',
      headers: getRequestIdHeader(requestId),
      json: body,
      read: 'response',
    })
    const result = toObjectOrEmpty(await response.json().catch(() => null))
    const newId = parseNumericId(result['id'])
    const companyId = parseNumericId(toObjectOrEmpty(result['company'])['id'])
    if (response.status === 201 && newId && newId === companyId) return newId
    const reason = getResponseErrorText(result, PROFILE_WORDING.errorMessageSources)
    if (reason) throw new RequestError(reason, 'refused', response.status, result)
    // The company may have been created even though the response doesn't confirm it. Clicking again
    // repeats the same request, so that no second company is created.
    throw new Error(UNCONFIRMED)
  })
}
