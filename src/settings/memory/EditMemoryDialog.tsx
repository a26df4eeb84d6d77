/*
 * Edits one memory and sends just the changed fields to the service. The saved values are the
 * form's starting point, and the submit function receives the differences as `changed`. Success
 * reports a message and waits for the caller; failure notifies the caller and is then passed on to
 * the form.
 */
import { useState } from 'react'
import { useForm } from '../../kit/data/index.ts'
import { EditFormDialog, SelectField, TextField } from '../../kit/ui/index.ts'
import { MemoryContentField } from './MemoryContentField.tsx'
import { updateMemory, type MemoryEdit, type MemoryRecord } from './memories.ts'

interface EditMemoryDialogProps {
  memory: MemoryRecord
  onSaved: (message: string) => Promise<unknown>
  /** Called when saving has failed. Some fields may have been saved anyway. */
  onFailed: () => unknown
  onClose: () => void
}

const AUDIENCE_OPTIONS = [
  { value: 'private', label: 'Private (You Only)' },
  { value: 'all', label: 'Everyone' },
  { value: 'staff', label: 'Staff + Admins' },
  { value: 'admin', label: 'Admins Only' },
]

/**
 * Dialog for editing a memory. Only sends the fields that the user has changed, so that a memory
 * keeps its audience even if that isn't in `AUDIENCE_OPTIONS`.
 */
export function EditMemoryDialog({ memory, onSaved, onFailed, onClose }: EditMemoryDialogProps) {
  const [isDictating, setDictating] = useState(false)
  const { id, memory_key, memory_value, tags, audience } = memory
  // Picks the four editable fields, so that other properties of the record, such as its owner,
  // never become part of the form.
  const saved: MemoryEdit = { memory_key, memory_value, tags, audience }
  const form = useForm(
    saved,
    async (values, changed) => {
      // Without changes there is no request, no message and no reload of the list.
      if (Object.keys(changed).length === 0) return values
      try {
        await updateMemory(id, changed)
      } catch (failure) {
        // The caller can reload here, because a failed update may have changed part of the record.
        // It isn't awaited, so the error reaches the form without delay.
        onFailed()
        // Without this, the code would go on to report "Memory updated." after a failure.
        throw failure
      }
      // Stays outside the `try` block, so an error in this callback doesn't count as a failed
      // update.
      await onSaved('Memory updated.')
      return values
    },
    { onSaved: onClose, checks: { memory_value: 'Enter something to remember.' } },
  )
  const { field } = form
  // Checks the saved audience, not the one selected in the form. An unlisted audience such as
  // "team" therefore stays available as the first option, even after the user has tried another
  // one.
  const isAudienceListed = AUDIENCE_OPTIONS.some(({ value }) => value === audience)
  return (
    <EditFormDialog
      form={form}
      title="Edit Memory"
      saveLabel={form.saving ? 'Saving…' : 'Save Changes'}
      canSave={!isDictating}
      onClose={onClose}
    >
      <TextField label="Key" {...field('memory_key')} assistantFieldName="editKey" />
      <MemoryContentField
        label="Content"
        rows={6}
        onBusy={setDictating}
        {...field('memory_value')}
        assistantFieldName="editValue"
      />
      <TextField label="Tags" {...field('tags')} assistantFieldName="editTags" />
      <SelectField
        label="Audience"
        {...field('audience')}
        assistantFieldName="editAudience"
        options={
          isAudienceListed
            ? AUDIENCE_OPTIONS
            : [{ value: audience, label: audience }, ...AUDIENCE_OPTIONS]
        }
      />
    </EditFormDialog>
  )
}
