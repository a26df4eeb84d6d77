import { toObjectOrEmpty } from '../../../lib/read.ts'
import { BUSINESS_WEEKDAYS } from '../../../lib/time.ts'
import type { WeekOfHours } from '../businessHours.ts'
import type { ProfileValues } from '../editor/profile.ts'

const NUMERIC_FIELDS = ['founded', 'employee_count']

/**
 * Converts suggested details of a company to values of the profile form. If a suggestion only
 * contains the opening or the closing time of a day, the other one is kept.
 */
export function getSuggestedProfileChanges(
  suggested: Readonly<Record<string, string>>,
  { hours, ...otherValues }: ProfileValues,
): Partial<ProfileValues> {
  const changes: Record<string, unknown> = {}
  for (const [name, value] of Object.entries(suggested)) {
    if (name === 'business_hours') changes['hours'] = mergeSuggestedHours(hours, JSON.parse(value))
    else if (NUMERIC_FIELDS.includes(name)) changes[name] = Number(value) || null
    else if (name in otherValues) changes[name] = value
  }
  return changes
}

const mergeSuggestedHours = (hours: WeekOfHours, suggested: unknown): WeekOfHours =>
  Object.fromEntries(
    BUSINESS_WEEKDAYS.map(({ key }) => [
      key,
      { ...hours[key], ...toObjectOrEmpty(toObjectOrEmpty(suggested)[key]) },
    ]),
  ) as WeekOfHours
