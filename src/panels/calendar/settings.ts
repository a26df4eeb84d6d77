import { patchLatestRecord } from '../../kit/data/index.ts'
import { list, number, jsonText, text } from '../../lib/read.ts'
import { loadCalendarsAndSettings, saveCalendarSettings } from './calendar.ts'
import type { StoredSettings } from './calendarRecords.ts'

export interface SettingsDraft extends Pick<
  StoredSettings,
  | 'default_calendar_id'
  | 'booking_calendar_id'
  | 'sync_source_key'
  | 'duration_minutes'
  | 'buffer_minutes'
  | 'min_notice_minutes'
> {
  booking_enabled: boolean
  /** The weekdays on which guests can book meetings. 0 is Sunday. */
  weekdays: number[]
  times: string[]
}

/**
 * Returns the editable values of the saved calendar settings. If the saved days or times can't be
 * parsed, they are left empty, so that the user can choose them again.
 */
export const buildCalendarSettingsDraft = (settings: StoredSettings): SettingsDraft => ({
  default_calendar_id: settings.default_calendar_id,
  booking_calendar_id: settings.booking_calendar_id,
  sync_source_key: settings.sync_source_key,
  duration_minutes: settings.duration_minutes,
  buffer_minutes: settings.buffer_minutes,
  min_notice_minutes: settings.min_notice_minutes,
  booking_enabled: settings.booking_enabled,
  weekdays: jsonText(list(number))(settings.weekdays_json),
  times: jsonText(list(text))(settings.times_json),
})

/** Saves only the changed settings, so that changes made elsewhere aren't overwritten. */
export const saveChangedCalendarSettings = (changed: Partial<SettingsDraft>) =>
  patchLatestRecord({
    loadLatest: loadLatestCalendarSettings,
    changes: changed,
    save: saveCalendarSettings,
  })

async function loadLatestCalendarSettings() {
  const { settings } = await loadCalendarsAndSettings()
  // The service returns the days and times as JSON texts, but expects them as lists.
  return { ...settings, ...buildCalendarSettingsDraft(settings) }
}
