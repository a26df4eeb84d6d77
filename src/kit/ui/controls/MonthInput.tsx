import { useState } from 'react'
import { monthPeriod, periodOf, type Period } from '../../../lib/period.ts'
import { formatDate } from '../../../lib/time.ts'
import { Select } from '../fields/Select.tsx'

interface MonthInputProps {
  label: string
  field: string
  value: Period
  onChange: (period: Period) => void
}

/** Lies over the month's name and shows while it has the focus. */
export function MonthInput(props: MonthInputProps) {
  const { value, onChange } = props
  const month = value.unit === 'all' ? '' : value.start.slice(0, 7)
  const choose = (text: string) => {
    const chosen = monthPeriod(text)
    if (chosen) onChange(chosen)
  }
  const Field = hasMonthFields() ? TypedMonth : ChosenMonth
  return <Field {...props} value={month} onChange={choose} />
}

/** Firefox, and Safari on a Mac, make a text of it. */
function hasMonthFields(): boolean {
  const input = document.createElement('input')
  input.type = 'month'
  return input.type === 'month'
}

interface MonthFieldProps {
  label: string
  field: string
  /** "2026-12", or nothing for all dates. */
  value: string
  onChange: (month: string) => void
}

function TypedMonth({ label, field, value, onChange }: MonthFieldProps) {
  /** Half a month counts for nothing, and stays until the field is left. */
  const [typed, setTyped] = useState<string | null>(null)
  return (
    <input
      type="month"
      aria-label={label}
      data-panel-field={field}
      value={typed ?? value}
      onChange={({ target }) => {
        setTyped(target.value)
        onChange(target.value)
      }}
      onBlur={() => setTyped(null)}
    />
  )
}

/** Both say the whole month: one offers those of its year, the other the same one of other years. */
function ChosenMonth({ label, field, value, onChange }: MonthFieldProps) {
  const [year = '', month = ''] = (value || periodOf('month').start).split('-')
  const none = (label: string) => (value ? [] : [{ value, label, disabled: true }])
  const months = Array.from({ length: 12 }, (_, index) => ({
    value: `${year}-${String(index + 1).padStart(2, '0')}`,
    label: formatDate(new Date(Number(year), index), { month: 'long' }),
  }))
  const years = Array.from({ length: 21 }, (_, index) => {
    const other = String(Number(year) + 10 - index)
    return { value: `${other}-${month}`, label: other }
  })
  return (
    <div>
      <Select
        aria-label={label}
        field={field}
        value={value}
        options={[...none('Month'), ...months]}
        onChange={onChange}
      />
      <Select
        aria-label="Year"
        value={value}
        options={[...none('Year'), ...years]}
        onChange={onChange}
      />
    </div>
  )
}
