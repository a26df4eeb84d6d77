/*
 * Wraps a form with a single field around `submitExpenses`; the ids come from the caller and only
 * the title is entered here. The message from the service is held in a ref until the form has
 * saved, then handed to the caller after the dialog is told to close.
 */
import { useRef } from 'react'
import { useForm } from '../../../kit/data/index.ts'
import { EditFormDialog, HintText, TextField } from '../../../kit/ui/index.ts'
import { submitExpenses } from './team.ts'

interface SubmitDialogProps {
  ids: readonly number[]
  onClose: () => void
  onSubmitted: (message: string) => void
}

/** Dialog that asks for a name and submits the selected expenses to Finance. */
export function SubmitExpensesDialog({ ids, onClose, onSubmitted }: SubmitDialogProps) {
  // A ref rather than state, because the message is never rendered here and must be readable in
  // `onSaved` without waiting for another render.
  const successMessage = useRef('')
  const form = useForm(
    { title: '' },
    async (values) => {
      // The answer contains only a message, so the entered values are returned as the result.
      successMessage.current = await submitExpenses(ids, values.title)
      return values
    },
    {
      createsRecord: true,
      onSaved() {
        onClose()
        onSubmitted(successMessage.current)
      },
    },
  )
  return (
    <EditFormDialog
      form={form}
      title={`Send ${ids.length} selected expenses?`}
      saveLabel={form.saving ? 'Submitting…' : 'Confirm submission'}
      onClose={onClose}
    >
      <HintText>
        Only selected expenses are shared; your other expenses stay private. Their amounts, vendors,
        dates, categories, project labels and notes will be shared. Later personal edits will not
        change this snapshot. You can withdraw it to correct and resubmit.
      </HintText>
      <TextField
        label="Submission name (optional)"
        maxLength={160}
        placeholder="For example: September client visits"
        {...form.field('title')}
      />
    </EditFormDialog>
  )
}
