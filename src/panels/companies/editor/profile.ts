import { mergeSelectionWithLatest } from '../../../kit/data/mergeSelectionWithLatest.ts'
import { id, list, toTextOrEmpty, type Fields } from '../../../lib/read.ts'
import { BUSINESS_WEEKDAYS } from '../../../lib/time.ts'
import { fillMissingBusinessHours, parseBusinessHours, type WeekOfHours } from '../businessHours.ts'
import type { Company, CompanyDetail } from '../company.ts'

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
