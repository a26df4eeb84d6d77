import { usePanelAdapter } from '../../../kit/context/index.ts'
import type { Form } from '../../../kit/data/index.ts'
import {
  FieldGrid,
  NumberField,
  Section,
  SegmentedControlField,
  SelectField,
  TextField,
} from '../../../kit/ui/index.ts'
import type { EntryDraft, EntryType, ExpenseCategory } from '../expenses.ts'

/** Names by which the assistant identifies the fields of the form. */
export type AssistantFieldNames = Record<Exclude<keyof EntryDraft, 'type'>, string>

const TYPES: { value: EntryType; label: string }[] = [
  { value: 'expense', label: 'Expense' },
  { value: 'income', label: 'Income' },
]

interface EntryFieldsProps {
  form: Pick<Form<EntryDraft>, 'values' | 'field'>
  categories: readonly ExpenseCategory[]
  assistantFieldNames: AssistantFieldNames
}

/** The fields of the forms for adding and editing an expense or income. */
export function ExpenseEntryFields({ form, categories, assistantFieldNames }: EntryFieldsProps) {
  const { amount, description, vendor, category } = form.values
  usePanelAdapter({ draft: { amount, description, vendor } })
  return (
    <>
      <SegmentedControlField label="Type" hideLabel options={TYPES} {...form.field('type')} />
      <FieldGrid columns={2}>
        <NumberField
          label="Amount ($)"
          required
          autoFocus
          min={0.01}
          step={0.01}
          placeholder="0.00"
          {...form.field('amount')}
          assistantFieldName={assistantFieldNames.amount}
        />
        <TextField
          label="Vendor / Payee"
          placeholder="e.g. Amazon, Upwork"
          {...form.field('vendor')}
          assistantFieldName={assistantFieldNames.vendor}
        />
        <TextField
          label="Date"
          type="date"
          required
          {...form.field('transaction_date')}
          assistantFieldName={assistantFieldNames.transaction_date}
        />
        <Section title="Category, project & notes" isCollapsedOnPhone toolGroup="expense">
          <SelectField
            label="Category"
            options={getExpenseCategoryOptions(categories, category)}
            {...form.field('category')}
            assistantFieldName={assistantFieldNames.category}
          />
          <TextField
            label="Project Tag"
            placeholder="e.g. GRX, OVLT"
            {...form.field('project_tag')}
            assistantFieldName={assistantFieldNames.project_tag}
          />
          <TextField
            label="Note (optional)"
            placeholder="Brief description"
            {...form.field('description')}
            assistantFieldName={assistantFieldNames.description}
          />
        </Section>
      </FieldGrid>
    </>
  )
}

/**
 * Returns the account's expense categories. Includes the category of the edited entry, even if it
 * was removed from the account.
 */
export const getExpenseCategoryOptions = (
  categories: readonly ExpenseCategory[],
  currentCategory: string,
) => [...new Set([...categories.map(({ name }) => name), currentCategory])]
