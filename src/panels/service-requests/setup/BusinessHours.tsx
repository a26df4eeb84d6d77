import { useAction } from '../../../kit/data/index.ts'
import { Failures, Hint, WeekHours } from '../../../kit/ui/index.ts'
import type { DayHours, Weekday } from '../../../lib/time.ts'
import { saveSettings, type Schedule } from '../settings.ts'
import type { Settings } from '../useSettings.ts'

/** When appointments may be booked. Every change holds at once. */
export function BusinessHours({ settings }: { settings: Settings }) {
  const action = useAction()
  const shown = settings.data?.availability_schedule ?? {}
  const change = (day: Weekday, touched: Partial<DayHours>) => {
    const next: Schedule = { ...shown, [day]: { ...shown[day], ...touched } }
    void action.run(`hours ${JSON.stringify(next)}`, () =>
      settings.load.changeWhile(
        () => saveSettings({ availability_schedule: next }),
        (known) => ({ ...known, availability_schedule: next }),
      ),
    )
  }
  return (
    <>
      <Hint>Business hours used by the phone agent and widget when scheduling appointments.</Hint>
      <Failures action={action} />
      <WeekHours value={shown} onChange={change} asSwitch field="dayData" />
    </>
  )
}
