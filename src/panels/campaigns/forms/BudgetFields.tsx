import type { Form } from '../../../kit/data/index.ts'
import { NumberField, TextField } from '../../../kit/ui/index.ts'

interface Budgeted {
  budget: number | null
  start_date: string
  end_date: string
}

interface BudgetFieldsProps {
  form: Pick<Form<Budgeted>, 'field'>
  /**
   * Prefix of the names by which the assistant refers to these fields, for example `campaignForm`.
   */
  namePrefix: string
}

/** Fields for the budget, start and end of a campaign or one of its channels. */
export const BudgetFields = ({ form, namePrefix }: BudgetFieldsProps) => (
  <>
    <NumberField
      className="qv-field-wide"
      label="Budget ($)"
      min={0}
      step={0.01}
      {...form.field('budget')}
      assistantFieldName={`${namePrefix}.budget`}
    />
    <TextField
      label="Start Date"
      type="date"
      {...form.field('start_date')}
      assistantFieldName={`${namePrefix}.start_date`}
    />
    <TextField
      label="End Date"
      type="date"
      {...form.field('end_date')}
      assistantFieldName={`${namePrefix}.end_date`}
    />
  </>
)
