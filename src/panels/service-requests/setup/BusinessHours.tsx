import { useActionRunner, useBackgroundSaveTracker } from '../../../kit/data/index.ts'
import { ErrorNotices, HintText, BusinessHoursField } from '../../../kit/ui/index.ts'
import type { DayHours, Weekday } from '../../../lib/time.ts'
import { saveServiceRequestSettings, type Schedule } from '../settings.ts'
import type { Settings } from '../useServiceRequestSettings.ts'

/** Hours in which appointments can be booked. Each change is saved immediately. */
export function BusinessHours({ settings }: { settings: Settings }) {
  const action = useActionRunner()
  const backgroundSaves = useBackgroundSaveTracker()
  const saveHoursOfDay = (day: Weekday, changedHours: Partial<DayHours>) => {
    const applyChangedHours = (week: Schedule): Schedule => ({
      ...week,
      [day]: { ...week[day], ...changedHours },
    })
    const sendChangedHours = async () => {
      // The service expects the hours of all seven days. Reload them first, because someone else
      // may have changed another day.
      await settings.refresh()
      const { availability_schedule: latestWeek } = await settings.load.waitForData()
      await saveServiceRequestSettings({ availability_schedule: applyChangedHours(latestWeek) })
    }
    const showAndSendChangedHours = () =>
      settings.load.changeOptimistically(sendChangedHours, (current) => ({
        ...current,
        availability_schedule: applyChangedHours(current.availability_schedule),
      }))
    const changedFields = Object.keys(changedHours).join()
    void action.runAlways(`${changedFields} of ${day}`, () =>
      backgroundSaves.trackSave(showAndSendChangedHours),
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
