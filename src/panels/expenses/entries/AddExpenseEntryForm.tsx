import type { KeptForm } from '../../../kit/context/index.ts'
import { useQuickAddForm } from '../../../kit/data/index.ts'
import { FormFooter } from '../../../kit/ui/index.ts'
import {
  addExpenseEntry,
  describeExpenseEntry,
  type EntryDraft,
  type ExpenseCategory,
} from '../expenses.ts'
import { ExpenseEntryFields, type AssistantFieldNames } from './ExpenseEntryFields.tsx'

const ASSISTANT_FIELD_NAMES: AssistantFieldNames = {
  amount: 'addAmount',
  vendor: 'addVendor',
  transaction_date: 'addDate',
  category: 'addCategory',
  project_tag: 'addProject',
  description: 'addDescription',
}

interface AddEntryFormProps {
  /** Keeps the form's input while the user looks at another view. */
  keptForm: KeptForm
  initialValues: EntryDraft
  categories: readonly ExpenseCategory[]
  /** Returns the initial values for the next entry, after `entry` was added. */
  startNextEntry: (entry: EntryDraft) => EntryDraft
  /** Called after an entry was added. The form can stay open for the next one. */
  onChanged: (entry: EntryDraft) => Promise<void>
  onClose: () => void
}

export function AddExpenseEntryForm(props: AddEntryFormProps) {
  const { keptForm, initialValues, categories, startNextEntry, onChanged, onClose } = props
  const addEntry = async (entry: EntryDraft) => {
    await addExpenseEntry(entry)
    await onChanged(entry)
  }
  const form = useQuickAddForm(initialValues, 'amount', addEntry, {
    keptForm,
    next: startNextEntry,
    getName: describeExpenseEntry,
    onSaved: onClose,
    today: 'transaction_date',
  })
  // While an entry is being added, the user can already type and submit the next one.
  const isWaiting = form.isAdding && !form.canAdd
  const submitLabel = form.values.type === 'income' ? 'Log Income' : 'Log Expense'
  return (
    <form aria-label="New entry" className="qv-expense-form" onSubmit={form.submit}>
      <ExpenseEntryFields
        form={form}
        categories={categories}
        assistantFieldNames={ASSISTANT_FIELD_NAMES}
      />
      <FormFooter form={form} saveLabel={isWaiting ? 'Saving...' : submitLabel} />
    </form>
  )
}
