import { saveOver } from '../../../kit/data/saveOver.ts'
import { errorText, RequestError } from '../../../lib/http.ts'
import { createOnce } from '../../../lib/retryIds.ts'
import { BUSINESS_WEEKDAYS } from '../../../lib/time.ts'
import { path } from '../../../lib/urls.ts'
import {
  askCompanies,
  loadCompany,
  readHours,
  wholeWeek,
  type Company,
  type CompanyDetail,
  type WeekOfHours,
} from '../company.ts'

/** What the profile's form holds beside the company's own fields. */
export interface ProfileValues extends Company {
  hours: WeekOfHours
  /** The ids of the clients who belong to it, and of the staff who look after it. */
  users: number[]
  staff_users: number[]
}

export const profileOf = (detail: CompanyDetail): ProfileValues => ({
  ...detail.company,
  hours: wholeWeek(readHours(detail.company.business_hours)),
  users: detail.assigned_user_ids,
  staff_users: detail.assigned_staff_ids,
})

/**
 * The whole record as it is to be written: what the service has by now, and over it what was
 * changed here since `shown` was read.
 */
export function profileBody(
  latest: ProfileValues,
  shown: ProfileValues,
  changed: Partial<ProfileValues>,
): Omit<ProfileValues, 'hours'> {
  const { hours, ...fields } = {
    ...latest,
    ...changed,
    hours: changed.hours ? mergeHours(latest.hours, shown.hours, changed.hours) : latest.hours,
  }
  return {
    ...fields,
    is_internal: fields.is_internal ? 1 : 0,
    business_hours: JSON.stringify(hours),
  }
}

/** Two people may change two times of the same day. */
function mergeHours(latest: WeekOfHours, shown: WeekOfHours, typed: WeekOfHours): WeekOfHours {
  const days = BUSINESS_WEEKDAYS.map(({ key }) => {
    const changes = Object.entries(typed[key]).filter(
      ([name, value]) => value !== shown[key][name as keyof WeekOfHours['mon']],
    )
    return [key, { ...latest[key], ...Object.fromEntries(changes) }]
  })
  return Object.fromEntries(days) as WeekOfHours
}

const UNCONFIRMED =
  'Quorvin could not confirm the save. Reopen the company list to check before retrying.'
const PROFILE_WORDING = {
  errors: ['fields', 'error'],
  fallback: UNCONFIRMED,
  unreachable:
    'The connection ended before Quorvin confirmed the save. Check Company Manager before retrying.',
} as const

const post = (id: number, body: object) =>
  askCompanies(path`/api/companies/${id}/profile-json`, {
    ...PROFILE_WORDING,
    method: 'POST',
    json: body,
    accept: ({ success }) => success === true,
  })

/**
 * Others may have changed the company since it was read. Gives the company as it was written, should
 * it not be there to be read again.
 */
export async function saveProfile(
  shown: ProfileValues,
  changed: Partial<ProfileValues>,
): Promise<CompanyDetail> {
  const detail = await loadCompany(shown.id)
  const body = profileBody(profileOf(detail), shown, changed)
  await post(shown.id, body)
  const { users, staff_users, ...company } = body
  return { ...detail, company, assigned_user_ids: users, assigned_staff_ids: staff_users }
}

/** Changes single fields of a company. */
export const changeCompany = (id: number, changes: Partial<Company>) =>
  saveOver(
    async () => (await loadCompany(id)).company,
    changes,
    (company) => post(id, company),
  )

const once = createOnce(askCompanies)

/** Gives the company as it was created. */
export async function createCompany(values: ProfileValues, isOwn: boolean): Promise<Company> {
  const body = {
    ...profileBody(values, values, {}),
    company_name: values.company_name?.trim() ?? '',
    ...(isOwn && { creation_context: 'my_company' }),
  }
  const response = await once<Response>('/api/companies/with-profile', {
    ...PROFILE_WORDING,
    json: body,
    read: 'response',
  })
  const answer = (await response.json().catch(() => null)) as {
    id?: unknown
    company?: Company
  } | null
  const { id, company } = answer ?? {}
  if (response.status === 201 && Number(id) > 0 && company?.id === id) return company as Company
  const text = errorText(answer, PROFILE_WORDING.errors) ?? UNCONFIRMED
  throw new RequestError(text, 'refused', response.status, answer)
}
