import { useState } from 'react'
import { usePanelAdapter, type KeptForm } from '../../../kit/context/index.ts'
import {
  patchLatestRecord,
  useActionRunner,
  useForm,
  useQuickAddForm,
  type Form,
} from '../../../kit/data/index.ts'
import {
  confirmAction,
  ErrorNotices,
  FieldGrid,
  FormFooter,
  IconButton,
  NumberField,
  Section,
  SegmentedControlField,
  SelectField,
  TextField,
  useIsPhone,
} from '../../../kit/ui/index.ts'
import { isNotFoundError } from '../../../lib/http.ts'
import {
  addExpenseEntry,
  changeExpenseEntry,
  deleteEntry,
  toEntryDraft,
  formatUsd,
  type EntryDraft,
  type EntryType,
  type ExpenseCategory,
  type ExpenseEntry,
} from '../expenses.ts'

interface AddEntryFormProps {
  /** Keeps the form's input while the user looks at another view. */
  keptForm: KeptForm
  initialValues: EntryDraft
  categories: readonly ExpenseCategory[]
  /** Returns the initial values for the next entry, after `entry` was added. */
  getNextInitialValues: (entry: EntryDraft) => EntryDraft
  /** Called after an entry was added. The form can stay open for the next one. */
  onChanged: (entry: EntryDraft) => Promise<void>
  onClose: () => void
}

export function AddExpenseEntryForm(props: AddEntryFormProps) {
  const { keptForm, initialValues, categories, getNextInitialValues, onChanged, onClose } = props
  const addEntry = async (entry: EntryDraft) => {
    await addExpenseEntry(entry)
    await onChanged(entry)
  }
  const form = useQuickAddForm(initialValues, 'amount', addEntry, {
    keptForm,
    next: getNextInitialValues,
    getName: describeExpenseEntry,
    onSaved: onClose,
    today: 'transaction_date',
  })
  // While an entry is being added, the user can already type and submit the next one.
  const isWaiting = form.isAdding && !form.canAdd
  const submitLabel = form.values.type === 'income' ? 'Log Income' : 'Log Expense'
  return (
    <form aria-label="New entry" className="qv-expense-form" onSubmit={form.submit}>
      <ExpenseEntryFields form={form} categories={categories} names={ADD_NAMES} />
      <FormFooter form={form} saveLabel={isWaiting ? 'Saving...' : submitLabel} />
    </form>
  )
}

const describeExpenseEntry = ({ vendor, description, amount }: EntryDraft) =>
  [vendor || description, formatUsd(amount ?? 0)].filter(Boolean).join(', ')

interface EditEntryFormProps {
  entry: ExpenseEntry
  /**
   * Reloads the displayed entries and returns this one. Rejects with the status "not found" if it
   * isn't among them.
   */
  reloadEntry: (id: number) => Promise<ExpenseEntry>
  categories: readonly ExpenseCategory[]
  onClose: () => void
  onChanged: (entry: EntryDraft) => Promise<void>
  onDeleted: (id: number) => Promise<void>
}

export function EditExpenseEntryForm(props: EditEntryFormProps) {
  const { entry, reloadEntry, categories, onClose, onChanged, onDeleted } = props
  const [initialValues] = useState(() => toEntryDraft(entry))
  const form = useForm(
    initialValues,
    async (values, changed, lastSaved) => {
      await patchLatestRecord(
        () => loadLatestEntry(values, lastSaved),
        changed,
        (draft) => changeExpenseEntry(entry.id, draft),
      )
      await onChanged(values)
      return values
    },
    { onSaved: onClose },
  )

  /**
   * Loads the entry again, so that changes by others aren't overwritten. If the user has changed
   * its date, the entry may have moved to a month that isn't displayed. `reloadEntry` then doesn't
   * find it, and this returns the values that were last saved.
   */
  async function loadLatestEntry(values: EntryDraft, lastSaved: EntryDraft): Promise<EntryDraft> {
    try {
      return toEntryDraft(await reloadEntry(entry.id))
    } catch (failure) {
      // Also compare the new values, because they may already be saved if a response was lost.
      const mayHaveMoved = [values, lastSaved].some(
        ({ transaction_date }) => transaction_date !== initialValues.transaction_date,
      )
      if (isNotFoundError(failure) && mayHaveMoved) return lastSaved
      throw failure
    }
  }

  const deletion = useActionRunner()
  const isPhone = useIsPhone()
  const handleDelete = () => {
    if (isPhone && !confirmAction('Delete this entry?')) return
    void deletion.run('delete', describeExpenseEntry(entry), async () => {
      await deleteEntry(entry.id)
      form.discard()
      await onDeleted(entry.id)
    })
  }
  return (
    <form aria-label="Edit entry" className="qv-expense-form" onSubmit={form.submit}>
      <ErrorNotices actionRunner={deletion} />
      <ExpenseEntryFields form={form} categories={categories} names={EDIT_NAMES} />
      <FormFooter
        form={form}
        saveLabel={form.saving ? 'Saving...' : 'Save Changes'}
        canSave={!deletion.busy}
        onCancel={onClose}
      >
        <IconButton
          icon="delete"
          label="Delete"
          data-qv-row-action=""
          busy={deletion.busy}
          disabled={form.saving}
          onClick={handleDelete}
        />
      </FormFooter>
    </form>
  )
}

/** Names by which the assistant identifies the fields of the form for an expense or income. */
type FieldNames = Record<Exclude<keyof EntryDraft, 'type'>, string>

const ADD_NAMES: FieldNames = {
  amount: 'addAmount',
  vendor: 'addVendor',
  transaction_date: 'addDate',
  category: 'addCategory',
  project_tag: 'addProject',
  description: 'addDescription',
}
const EDIT_NAMES: FieldNames = {
  amount: 'editEntry.amount',
  vendor: 'editEntry.vendor',
  transaction_date: 'editEntry.transaction_date',
  category: 'editEntry.category',
  project_tag: 'editEntry.project_tag',
  description: 'editEntry.description',
}

const TYPES: { value: EntryType; label: string }[] = [
  { value: 'expense', label: 'Expense' },
  { value: 'income', label: 'Income' },
]

interface EntryFieldsProps {
  form: Pick<Form<EntryDraft>, 'values' | 'field'>
  categories: readonly ExpenseCategory[]
  names: FieldNames
}

function ExpenseEntryFields({ form, categories, names }: EntryFieldsProps) {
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
          assistantFieldName={names.amount}
        />
        <TextField
          label="Vendor / Payee"
          placeholder="e.g. Amazon, Upwork"
          {...form.field('vendor')}
          assistantFieldName={names.vendor}
        />
        <TextField
          label="Date"
          type="date"
          required
          {...form.field('transaction_date')}
          assistantFieldName={names.transaction_date}
        />
        <Section title="Category, project & notes" isCollapsedOnPhone toolGroup="expense">
          <SelectField
            label="Category"
            options={getExpenseCategoryOptions(categories, category)}
            {...form.field('category')}
            assistantFieldName={names.category}
          />
          <TextField
            label="Project Tag"
            placeholder="e.g. GRX, OVLT"
            {...form.field('project_tag')}
            assistantFieldName={names.project_tag}
          />
          <TextField
            label="Note (optional)"
            placeholder="Brief description"
            {...form.field('description')}
            assistantFieldName={names.description}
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
