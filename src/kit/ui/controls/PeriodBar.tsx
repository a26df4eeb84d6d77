import { ChevronDown, ChevronLeft, ChevronRight } from 'lucide-react'
import {
  ALL_TIME,
  isCurrentPeriod,
  periodDays,
  periodName,
  periodOf,
  stepPeriod,
  type Period,
} from '../../../lib/period.ts'
import { Button } from './Button.tsx'
import { Chip } from './Chip.tsx'
import { IconButton } from './IconButton.tsx'
import { MonthInput } from './MonthInput.tsx'
import './period-bar.css'

interface PeriodBarProps {
  value: Period
  onChange: (period: Period) => void
  /** The day before which there is nothing to show: "2026-01-01". */
  earliest?: string
  /** Goes beyond today's week or month, to what is planned. */
  ahead?: boolean
  /** Offers all dates too. */
  allTime?: boolean
  /** Turns the month's name into a field for distant months, which the assistant knows by this. */
  monthField?: { label: string; field: string }
}

/**
 * Leads through the weeks or months of a list: `useSelectedPeriod((now) => periodOf('month', now))` is its
 * value, whose `start` and `end` belong into the key of what is loaded.
 */
export function PeriodBar(props: PeriodBarProps) {
  const { value, onChange, earliest = '', ahead = false, allTime = false, monthField } = props
  const isCurrent = isCurrentPeriod(value)
  const isWeek = value.unit === 'week'
  const unit = isWeek ? 'week' : 'month'
  return (
    <div className="qv-period-bar" role="group" aria-label="Period" data-qv-panel-controls="">
      <IconButton
        icon={<ChevronLeft aria-hidden="true" />}
        label={`Previous ${unit}`}
        disabled={value.unit !== 'all' && value.start <= earliest}
        onClick={() => onChange(stepPeriod(value, -1))}
      />
      <div>
        <span aria-live="polite">
          {periodName(value)}
          {isWeek && <small>{periodDays(value)}</small>}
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
        disabled={isCurrent && !ahead}
        onClick={() => onChange(stepPeriod(value, 1))}
      />
      {allTime && (
        <Chip label="All Time" pressed={value.unit === 'all'} onClick={() => onChange(ALL_TIME)} />
      )}
      {!isCurrent && (
        <Button tone="quiet" size="small" onClick={() => onChange(periodOf(unit))}>
          {isWeek ? 'Today' : 'Current'}
        </Button>
      )}
    </div>
  )
}
