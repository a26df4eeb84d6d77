import { useState } from 'react'
import { formatLocalIsoDate } from '../../lib/time.ts'
import { useClock } from './useClock.ts'

interface DefaultDateOptions<Values> {
  record: Values
  /** The date field that starts with today's date, if there is one. */
  todayFieldName: (keyof Values & string) | false | undefined
  hasInput: boolean
  replaceRecord: (record: Values) => void
}

/**
 * Updates the default date of a new record at midnight. If the form has input, this waits until the
 * input has been saved or discarded.
 */
export function useDefaultDateUpdate<Values extends object>({
  record,
  todayFieldName,
  hasInput,
  replaceRecord,
}: DefaultDateOptions<Values>) {
  const today = useClock(todayFieldName ? 60_000 : null, (now) => formatLocalIsoDate(new Date(now)))
  const [defaultDate, setDefaultDate] = useState(today)
  const isUpToDate = today === defaultDate
  if (isUpToDate || hasInput) return
  // Change the state during the render, so that the form never displays the old date.
  setDefaultDate(today)
  // Only replace the default date. Keep any other date, such as one that was chosen for the
  // previous record.
  if (todayFieldName && record[todayFieldName] === defaultDate)
    replaceRecord({ ...record, [todayFieldName]: today })
}
