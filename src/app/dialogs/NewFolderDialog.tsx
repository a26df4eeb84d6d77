import { useForm } from '../../kit/data/index.ts'
import type { DialogProps } from '../../kit/panels/index.ts'
import { EditDialog, TextField } from '../../kit/ui/index.ts'
import { RequestError } from '../../lib/http.ts'
import { useApp } from '../state/useApp.ts'

const NO_NAME = { name: '' }

export default function NewFolderDialog({ onClose }: DialogProps<'new_folder'>) {
  const { chat } = useApp()
  const form = useForm(
    NO_NAME,
    async ({ name }) => {
      // It has told why not.
      if (!(await chat.createFolder(name.trim()))) throw new RequestError('No folder', 'aborted')
      return NO_NAME
    },
    { onSaved: onClose, checks: { name: 'Please enter a folder name' } },
  )
  return (
    <EditDialog
      form={form}
      title="New Folder"
      save="Create"
      size="small"
      noValidate
      onClose={onClose}
    >
      <TextField
        label="Folder name"
        hideLabel
        placeholder="Folder name..."
        autoComplete="off"
        data-qv-focus-first
        {...form.field('name')}
      />
    </EditDialog>
  )
}
