import { IconButton, PeriodSelector, Toolbar, ToolHint, useIsPhone } from '../../kit/ui/index.ts'
import type { Period } from '../../lib/period.ts'
import { HINT } from './intro.ts'

interface ExpenseToolbarProps {
  period: Period
  onPeriodChange: (period: Period) => void
  /** Whether to show the help. Phones show it below the list instead. */
  hasHint: boolean
  canShare: boolean
  onShare: () => void
}

/** Selects the period of all tabs. */
export function ExpenseToolbar(props: ExpenseToolbarProps) {
  const { period, onPeriodChange, hasHint, canShare, onShare } = props
  const isPhone = useIsPhone()
  return (
    <Toolbar>
      {hasHint && !isPhone && <ToolHint content={HINT} />}
      <PeriodSelector
        value={period}
        onChange={onPeriodChange}
        offersAllTime
        monthField={{ label: 'Expense month', assistantFieldName: 'expense_month' }}
      />
      {canShare && (
        <IconButton
          icon="download"
          label="Export & share"
          className="qv-expense-share"
          onClick={onShare}
        />
      )}
    </Toolbar>
  )
}
