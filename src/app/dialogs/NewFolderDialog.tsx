import { useForm } from '../../kit/data/index.ts'
import type { DialogProps } from '../../kit/panels/index.ts'
import { EditFormDialog, TextField } from '../../kit/ui/index.ts'
import { useApp } from '../state/useApp.ts'

export default function NewFolderDialog({ onClose }: DialogProps<'new_folder'>) {
  const { chat } = useApp()
  const form = useForm(
    { name: '' },
    async (folder) => {
      await chat.createFolder(folder.name.trim())
      return folder
    },
    { createsRecord: true, checks: { name: 'Please enter a folder name' }, onSaved: onClose },
  )
  return (
    <EditFormDialog
      form={form}
      title="New Folder"
      size="small"
      saveLabel="Create"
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
    </EditFormDialog>
  )
}
