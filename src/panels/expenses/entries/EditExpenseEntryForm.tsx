import { useState } from 'react'
import { patchLatestRecord, useActionRunner, useForm } from '../../../kit/data/index.ts'
import {
  confirmAction,
  ErrorNotices,
  FormFooter,
  IconButton,
  useIsPhone,
} from '../../../kit/ui/index.ts'
import { isNotFoundError } from '../../../lib/http.ts'
import {
  changeExpenseEntry,
  deleteEntry,
  describeExpenseEntry,
  toEntryDraft,
  type EntryDraft,
  type ExpenseCategory,
  type ExpenseEntry,
} from '../expenses.ts'
import { ExpenseEntryFields, type AssistantFieldNames } from './ExpenseEntryFields.tsx'

const ASSISTANT_FIELD_NAMES: AssistantFieldNames = {
  amount: 'editEntry.amount',
  vendor: 'editEntry.vendor',
  transaction_date: 'editEntry.transaction_date',
  category: 'editEntry.category',
  project_tag: 'editEntry.project_tag',
  description: 'editEntry.description',
}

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

  /** Loads the entry again, so that changes by others aren't overwritten. */
  async function loadLatestEntry(values: EntryDraft, lastSaved: EntryDraft): Promise<EntryDraft> {
    try {
      return toEntryDraft(await reloadEntry(entry.id))
    } catch (failure) {
      // `reloadEntry` only finds entries of the displayed month.
      if (isNotFoundError(failure) && mayBeInOtherMonth(values, lastSaved)) return lastSaved
      throw failure
    }
  }

  /** Returns whether the user has changed the entry's date since the form was opened. */
  function mayBeInOtherMonth(values: EntryDraft, lastSaved: EntryDraft): boolean {
    const initialDate = initialValues.transaction_date
    // The new date may already be saved, if the response to an earlier attempt was lost.
    return lastSaved.transaction_date !== initialDate || values.transaction_date !== initialDate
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
      <ExpenseEntryFields
        form={form}
        categories={categories}
        assistantFieldNames={ASSISTANT_FIELD_NAMES}
      />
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
