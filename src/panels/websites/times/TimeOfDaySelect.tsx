import { Select } from '../../../kit/ui/index.ts'
import './times.css'

interface TimeOfDaySelectProps {
  /**
   * Time in 24-hour format, such as "13:30". An empty value is displayed as 12:00 PM and stays
   * empty until the user chooses a time.
   */
  value: string
  onChange: (time: string) => void
  /** What the time is for, for example "Daily run". */
  label?: string
  disabled?: boolean | undefined
  className?: string | undefined
}

const HOURS = Array.from({ length: 12 }, (_, index) => ({
  value: index + 1,
  label: String(index + 1),
}))
const MINUTES = Array.from({ length: 60 }, (_, minute) => String(minute).padStart(2, '0'))

/** Fields for selecting a time of day in 12-hour format. */
export function TimeOfDaySelect(props: TimeOfDaySelectProps) {
  const { value, onChange, label = 'Time', disabled, className } = props
  const [, hour = '12', minute = '00'] = /^(\d{2}):(\d{2})/.exec(value) ?? []
  const shown = { hour: Number(hour) % 12 || 12, minute, half: Number(hour) >= 12 ? 'PM' : 'AM' }
  const changeTime = (part: Partial<typeof shown>) => {
    const next = { ...shown, ...part }
    const hoursSinceMidnight = (next.hour % 12) + (next.half === 'PM' ? 12 : 0)
    onChange(`${String(hoursSinceMidnight).padStart(2, '0')}:${next.minute}`)
  }
  const commonProps = { disabled, className }
  return (
    <span className="qv-time-of-day">
      <Select
        {...commonProps}
        aria-label={`${label} hour`}
        value={shown.hour}
        options={HOURS}
        onChange={(next) => changeTime({ hour: next })}
      />
      <Select
        {...commonProps}
        aria-label={`${label} minute`}
        value={shown.minute}
        options={MINUTES}
        onChange={(next) => changeTime({ minute: next })}
      />
      <Select
        {...commonProps}
        aria-label={`${label} AM or PM`}
        value={shown.half}
        options={['AM', 'PM']}
        onChange={(half) => changeTime({ half })}
      />
    </span>
  )
}
