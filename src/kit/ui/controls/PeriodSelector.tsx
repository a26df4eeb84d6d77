import { ChevronDown, ChevronLeft, ChevronRight } from 'lucide-react'
import {
  ALL_TIME,
  isCurrentPeriod,
  formatPeriodDateRange,
  formatPeriodName,
  getWeekOrMonthPeriod,
  shiftPeriod,
  type Period,
} from '../../../lib/period.ts'
import { Button } from './Button.tsx'
import { Chip } from './Chip.tsx'
import { IconButton } from './IconButton.tsx'
import { MonthInput } from './MonthInput.tsx'
import './period-bar.css'

interface PeriodSelectorProps {
  value: Period
  onChange: (period: Period) => void
  /** The first day with records: "2026-01-01". */
  earliest?: string
  /** Allows weeks or months in the future, for planned records. */
  allowsFuture?: boolean
  /** Adds a button that selects all dates. */
  offersAllTime?: boolean
  /**
   * Makes the displayed month an input field, so that the user can choose any month. `assistantFieldName`
   * identifies the field when the assistant reads the panel.
   */
  monthField?: { label: string; assistantFieldName: string }
}

/**
 * Lets the user go to the previous or next week or month of a list. Keep the selected period in
 * state with `useSelectedPeriod((now) => getWeekOrMonthPeriod('month', now))`, and add its `start`
 * and `end` to the key of `useLoad`, so that each period loads its own data.
 */
export function PeriodSelector(props: PeriodSelectorProps) {
  const {
    value,
    onChange,
    earliest = '',
    allowsFuture = false,
    offersAllTime = false,
    monthField,
  } = props
  const isCurrent = isCurrentPeriod(value)
  const isWeek = value.unit === 'week'
  const unit = isWeek ? 'week' : 'month'
  return (
    <div className="qv-period-bar" role="group" aria-label="Period" data-qv-panel-controls="">
      <IconButton
        icon={<ChevronLeft aria-hidden="true" />}
        label={`Previous ${unit}`}
        disabled={value.unit !== 'all' && value.start <= earliest}
        onClick={() => onChange(shiftPeriod(value, -1))}
      />
      <div>
        <span aria-live="polite">
          {formatPeriodName(value)}
          {isWeek && <small>{formatPeriodDateRange(value)}</small>}
        </span>
        {monthField && (
          <>
            <ChevronDown aria-hidden="true" />
            <MonthInput {...monthField} value={value} onChange={onChange} />
          </>
        )}
      </div>
      <IconButton
        icon={<ChevronRight aria-hidden="true" />}
        label={`Next ${unit}`}
        disabled={isCurrent && !allowsFuture}
        onClick={() => onChange(shiftPeriod(value, 1))}
      />
      {offersAllTime && (
        <Chip label="All Time" pressed={value.unit === 'all'} onClick={() => onChange(ALL_TIME)} />
      )}
      {!isCurrent && (
        <Button tone="quiet" size="small" onClick={() => onChange(getWeekOrMonthPeriod(unit))}>
          {isWeek ? 'Today' : 'Current'}
        </Button>
      )}
    </div>
  )
}
