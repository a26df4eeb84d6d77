import { useState } from 'react'
import { parseMonthPeriod, getWeekOrMonthPeriod, type Period } from '../../../lib/period.ts'
import { formatDateWithOptions } from '../../../lib/time.ts'
import { Select } from '../fields/Select.tsx'

interface MonthInputProps {
  label: string
  assistantFieldName: string
  value: Period
  onChange: (period: Period) => void
}

/**
 * A field for choosing a month, on top of the text with the displayed month. It is invisible until
 * it has the focus.
 */
export function MonthInput(props: MonthInputProps) {
  const { value, onChange } = props
  const month = value.unit === 'all' ? '' : value.start.slice(0, 7)
  const handleChange = (text: string) => {
    const period = parseMonthPeriod(text)
    if (period) onChange(period)
  }
  const Field = supportsMonthInput() ? NativeMonthField : MonthAndYearSelects
  return <Field {...props} value={month} onChange={handleChange} />
}

/**
 * Whether the browser supports month fields. Firefox, and Safari on a Mac, show a text field
 * instead.
 */
function supportsMonthInput(): boolean {
  const input = document.createElement('input')
  input.type = 'month'
  return input.type === 'month'
}

interface MonthFieldProps {
  label: string
  assistantFieldName: string
  /** The month as "2026-12", or an empty text for all dates. */
  value: string
  onChange: (month: string) => void
}

function NativeMonthField({ label, assistantFieldName, value, onChange }: MonthFieldProps) {
  /**
   * Value of the field from the first change until it loses the focus. An incomplete month isn't
   * passed on, so the field would otherwise jump back to the previous month.
   */
  const [typedMonth, setTypedMonth] = useState<string | null>(null)
  return (
    <input
      type="month"
      aria-label={label}
      data-panel-field={assistantFieldName}
      value={typedMonth ?? value}
      onChange={({ target }) => {
        setTypedMonth(target.value)
        onChange(target.value)
      }}
      onBlur={() => setTypedMonth(null)}
    />
  )
}

/**
 * Replaces the month field in browsers that don't support it. The options of both selects are
 * complete months, such as "2026-12": one lists all months of the selected year, the other the
 * selected month in different years.
 */
function MonthAndYearSelects({ label, assistantFieldName, value, onChange }: MonthFieldProps) {
  const [year = '', month = ''] = (value || getWeekOrMonthPeriod('month').start).split('-')
  /** Shown while no month is selected. */
  const getPlaceholderOptions = (placeholder: string) =>
    value ? [] : [{ value: '', label: placeholder, disabled: true }]
  const months = Array.from({ length: 12 }, (_, index) => ({
    value: `${year}-${String(index + 1).padStart(2, '0')}`,
    label: formatDateWithOptions(new Date(Number(year), index), { month: 'long' }),
  }))
  const years = Array.from({ length: 21 }, (_, index) => {
    const optionYear = String(Number(year) + 10 - index)
    return { value: `${optionYear}-${month}`, label: optionYear }
  })
  return (
    <div>
      <Select
        aria-label={label}
        assistantFieldName={assistantFieldName}
        value={value}
        options={[...getPlaceholderOptions('Month'), ...months]}
        onChange={onChange}
      />
      <Select
        aria-label="Year"
        value={value}
        options={[...getPlaceholderOptions('Year'), ...years]}
        onChange={onChange}
      />
    </div>
  )
}
