import { useActionRunner, useBackgroundSaveTracker } from '../../../kit/data/index.ts'
import { ErrorNotices, HintText, BusinessHoursField } from '../../../kit/ui/index.ts'
import type { DayHours, Weekday } from '../../../lib/time.ts'
import { saveServiceRequestSettings, type Schedule } from '../settings.ts'
import type { Settings } from '../useServiceRequestSettings.ts'

/** Hours in which appointments can be booked. Each change is saved immediately. */
export function BusinessHours({ settings }: { settings: Settings }) {
  const action = useActionRunner()
  const backgroundSaves = useBackgroundSaveTracker()
  const handleHoursChange = (day: Weekday, changedHours: Partial<DayHours>) => {
    const changeDay = (week: Schedule) => ({ ...week, [day]: { ...week[day], ...changedHours } })
    // The name identifies the changed field, so that another attempt clears only its own error.
    const actionName = `${day} ${Object.keys(changedHours).join()}`
    void action.runAlways(actionName, () =>
      backgroundSaves.trackSave(() => displayAndSaveChange(settings, changeDay)),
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
        onChange={handleHoursChange}
        asSwitch
        assistantFieldName="dayData"
      />
    </>
  )
}

type ChangeDay = (week: Schedule) => Schedule

/** Displays the changed day immediately, and then saves it. */
const displayAndSaveChange = ({ load, loadLatest }: Settings, changeDay: ChangeDay) =>
  load.changeOptimistically({
    update: (current) => ({
      ...current,
      availability_schedule: changeDay(current.availability_schedule),
    }),
    save: async () => {
      // The service expects the hours of all seven days. Load them again first, because someone
      // else may have changed another day.
      const { availability_schedule: latestWeek } = await loadLatest()
      await saveServiceRequestSettings({ availability_schedule: changeDay(latestWeek) })
    },
  })
