import { createNotesConflictCheck } from '../../../kit/data/createNotesConflictCheck.ts'
import { mergeChoices } from '../../../kit/data/mergeChoices.ts'
import { patchLatest } from '../../../kit/data/patchLatest.ts'
import { errorText, RequestError } from '../../../lib/http.ts'
import { fieldsOf, id, idOf, list, textOf, type Fields } from '../../../lib/read.ts'
import { createRetryIds, idInHead } from '../../../lib/retryIds.ts'
import { BUSINESS_WEEKDAYS } from '../../../lib/time.ts'
import { path } from '../../../lib/urls.ts'
import {
  askCompanies,
  loadStored,
  readCompany,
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

/** What several people write, each a part of it: two times of the same day, or a note. */
export type SharedValues = Pick<ProfileValues, 'hours' | 'users' | 'staff_users' | Notes>
type Notes = 'staff_notes' | 'admin_notes'

/** One for each, since a press writes both. */
export const createNotesChecks = () => ({
  staff_notes: createNotesConflictCheck(),
  admin_notes: createNotesConflictCheck(),
})

/**
 * The whole record as it is to be written: what the service has by now, to the letter, and over it
 * what was changed here. `before` is what the user began to change.
 */
export function profileBody(
  latest: Fields,
  before: SharedValues,
  { hours, users, staff_users, ...changed }: Partial<ProfileValues>,
): Fields {
  const stored = wholeWeek(readHours(textOf(latest['business_hours'])))
  const body: Fields = { ...latest, ...changed }
  return {
    ...body,
    is_internal: body['is_internal'] ? 1 : 0,
    business_hours: JSON.stringify(hours ? mergeHours(stored, before.hours, hours) : stored),
    ...(users && { users: mergeChoices(list(id)(latest['users']), before.users, users) }),
    ...(staff_users && {
      staff_users: mergeChoices(list(id)(latest['staff_users']), before.staff_users, staff_users),
    }),
  }
}

function mergeHours(latest: WeekOfHours, before: WeekOfHours, typed: WeekOfHours): WeekOfHours {
  const days = BUSINESS_WEEKDAYS.map(({ key }) => {
    const changes = Object.entries(typed[key]).filter(
      ([name, value]) => value !== before[key][name as keyof WeekOfHours['mon']],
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

const post = (id: number, body: Fields) =>
  askCompanies(path`/api/companies/${id}/profile-json`, {
    ...PROFILE_WORDING,
    method: 'POST',
    json: body,
    accept: ({ success }) => success === true,
  })

/** Others may have changed the company since it was read. Gives the profile as it was written. */
export async function saveProfile(
  shown: ProfileValues,
  before: SharedValues,
  changed: Partial<ProfileValues>,
  checks: ReturnType<typeof createNotesChecks>,
): Promise<ProfileValues> {
  const latest = await loadStored(shown.id)
  for (const name of ['staff_notes', 'admin_notes'] as const) {
    const typed = changed[name]
    if (typed !== undefined) checks[name](textOf(latest[name]), typed, before[name])
  }
  const body = profileBody(latest, before, changed)
  await post(shown.id, body)
  return {
    ...shown,
    ...readCompany(body),
    hours: wholeWeek(readHours(textOf(body['business_hours']))),
    users: list(id)(body['users']),
    staff_users: list(id)(body['staff_users']),
  }
}

/** Changes single fields of a company. */
export const changeCompany = (companyId: number, changes: Partial<Company>) =>
  patchLatest(
    () => loadStored(companyId),
    changes,
    (company) => post(companyId, company),
  )

const ids = createRetryIds({ key: 'qv_new_companies' })

/** Gives the new company's id. */
export async function createCompany(
  values: ProfileValues,
  before: SharedValues,
  typed: Partial<ProfileValues>,
  isOwn: boolean,
): Promise<number> {
  const { status, is_internal, users, staff_users } = values
  const body = {
    ...profileBody({ status, is_internal, users, staff_users }, before, typed),
    company_name: values.company_name.trim(),
    ...(isOwn && { creation_context: 'my_company' }),
  }
  return ids.add(body, async (requestId) => {
    const response = await askCompanies('/api/companies/with-profile', {
      ...PROFILE_WORDING,
      method: 'POST',
      headers: idInHead(requestId),
      json: body,
      read: 'response',
    })
    const answer = fieldsOf(await response.json().catch(() => null))
    const created = idOf(answer['id'])
    if (response.status === 201 && created && idOf(fieldsOf(answer['company'])['id']) === created)
      return created
    const reason = errorText(answer, PROFILE_WORDING.errors)
    if (reason) throw new RequestError(reason, 'refused', response.status, answer)
    // It may be there all the same: the next press asks for the same one.
    throw new Error(UNCONFIRMED)
  })
}

const NUMBERS = ['founded', 'employee_count']

/** What a suggestion changes in the form; the days that it names keep what it doesn’t say. */
export function suggestedValues(
  suggested: Readonly<Record<string, string>>,
  { hours, ...company }: ProfileValues,
): Partial<ProfileValues> {
  const changes = Object.entries(suggested).map(([name, value]) => {
    if (name === 'business_hours') return ['hours', withSuggestedHours(hours, JSON.parse(value))]
    if (NUMBERS.includes(name)) return [name, value === '' ? null : Number(value) || null]
    return name in company ? [name, value] : []
  })
  return Object.fromEntries(changes.filter(([name]) => name)) as Partial<ProfileValues>
}

const withSuggestedHours = (hours: WeekOfHours, suggested: unknown): WeekOfHours =>
  Object.fromEntries(
    BUSINESS_WEEKDAYS.map(({ key }) => [
      key,
      { ...hours[key], ...fieldsOf(fieldsOf(suggested)[key]) },
    ]),
  ) as WeekOfHours
