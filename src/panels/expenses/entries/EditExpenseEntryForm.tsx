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

  const saveEntry = async (
    values: EntryDraft,
    changes: Partial<EntryDraft>,
    lastSaved: EntryDraft,
  ) => {
    const mayHaveLeftMonth = [values, lastSaved].some(
      ({ transaction_date }) => transaction_date !== initialValues.transaction_date,
    )
    // Apply the changes to the latest version, so that those by others aren't overwritten.
    await patchLatestRecord({
      loadLatest: () => loadLatestEntry(() => reloadEntry(entry.id), lastSaved, mayHaveLeftMonth),
      changes,
      save: (draft) => changeExpenseEntry(entry.id, draft),
    })
    await onChanged(values)
    return values
  }
  const form = useForm(initialValues, saveEntry, { onSaved: onClose })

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

/**
 * Reloads an entry. This only finds entries of the displayed month, which is a problem if the user
 * changes the date:
 *
 * 1. The user moves an entry from May 31 to June 1. The service saves it, but the response is lost.
 * 2. The user saves again. The entry is no longer among those of May, so this returns `lastSaved`,
 *    the last version that the service has confirmed.
 */
async function loadLatestEntry(
  reloadEntry: () => Promise<ExpenseEntry>,
  lastSaved: EntryDraft,
  mayHaveLeftMonth: boolean,
): Promise<EntryDraft> {
  try {
    return toEntryDraft(await reloadEntry())
  } catch (failure) {
    if (isNotFoundError(failure) && mayHaveLeftMonth) return lastSaved
    throw failure
  }
}
