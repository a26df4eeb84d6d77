import { useForm } from '../../../kit/data/index.ts'
import { Button, HintText, NumberField, ActionError } from '../../../kit/ui/index.ts'
import { saveSalesTarget } from '../requests.ts'
import { isValidAmount, type SalesMonth, type SalesQuery } from './sales.ts'

interface MonthTargetProps {
  month: SalesMonth
  query: SalesQuery
  onSaved: (target: number) => Promise<void>
}

export function MonthlySalesTargetForm({ month, query, onSaved }: MonthTargetProps) {
  const { scope, currency } = query
  const form = useForm({ amount: String(month.target ?? '') }, async ({ amount }) => {
    const target = { scope, period_start: `${month.month}-01`, currency, amount }
    await saveSalesTarget(target, month.target_revision)
    await onSaved(Number(amount))
    return { amount }
  })
  return (
    <form onSubmit={form.submit} noValidate>
      <NumberField
        isTextValue
        label={`Target (${currency})`}
        aria-label="Sales target amount"
        min={0}
        step={0.01}
        {...form.field('amount')}
      />
      <Button
        type="submit"
        tone="primary"
        size="small"
        busy={form.saving}
        disabled={!form.dirty || !isValidAmount(form.values.amount)}
      >
        Save target
      </Button>
      <ActionError>{form.error}</ActionError>
      {form.dirty && (
        <HintText>
          Unsaved target change. The summary below uses your saved target until you save.
        </HintText>
      )}
    </form>
  )
}
