import { useActionRunner, useBackgroundSaveTracker } from '../../../kit/data/index.ts'
import { ErrorNotices, HintText, BusinessHoursField } from '../../../kit/ui/index.ts'
import type { DayHours, Weekday } from '../../../lib/time.ts'
import {
  saveServiceRequestSettings,
  type Schedule,
  type ServiceRequestSettings,
} from '../settings.ts'
import type { Settings } from '../useServiceRequestSettings.ts'

/** Hours in which appointments can be booked. Each change is saved immediately. */
export function BusinessHours({ settings }: { settings: Settings }) {
  const action = useActionRunner()
  const backgroundSaves = useBackgroundSaveTracker()
  const saveHoursOfDay = (day: Weekday, changedHours: Partial<DayHours>) => {
    const changeDay = (week: Schedule): Schedule => ({
      ...week,
      [day]: { ...week[day], ...changedHours },
    })
    const save = () => saveChangeToLatestWeek(settings, changeDay)
    const showChange = (current: ServiceRequestSettings) => ({
      ...current,
      availability_schedule: changeDay(current.availability_schedule),
    })
    const changedFields = Object.keys(changedHours).join()
    void action.runAlways(`${changedFields} of ${day}`, () =>
      backgroundSaves.trackSave(() => settings.load.changeOptimistically(save, showChange)),
    )
  }
  return (
    <>
      <HintText>
        Business hours used by the phone agent and widget when scheduling appointments.
      </HintText>
      <ErrorNotices actionRunner={action} />
      <BusinessHoursField
        value={settings.data?.availability_schedule ?? {}}
        onChange={saveHoursOfDay}
        asSwitch
        assistantFieldName="dayData"
      />
    </>
  )
}

/**
 * Saves the hours of all seven days, as the service expects. Loads them again first, because
 * someone else may have changed another day.
 */
async function saveChangeToLatestWeek(settings: Settings, changeDay: (week: Schedule) => Schedule) {
  const { availability_schedule: latestWeek } = await settings.loadLatest()
  await saveServiceRequestSettings({ availability_schedule: changeDay(latestWeek) })
}
