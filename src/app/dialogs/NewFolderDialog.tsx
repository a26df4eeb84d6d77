import { useState, type FormEvent } from 'react'
import { useAction } from '../../kit/data/index.ts'
import type { DialogProps } from '../../kit/panels/index.ts'
import { alertUser, Button, DialogFooter, ModalDialog, TextField } from '../../kit/ui/index.ts'
import { useApp } from '../state/useApp.ts'

export default function NewFolderDialog({ onClose }: DialogProps<'new_folder'>) {
  const { chat } = useApp()
  const [name, setName] = useState('')
  const { run, busy } = useAction()

  const create = (event: FormEvent) => {
    event.preventDefault()
    if (!name.trim()) return alertUser('Please enter a folder name')
    void run('create', async () => {
      if (await chat.createFolder(name.trim())) onClose()
    })
  }
  return (
    <ModalDialog title="New Folder" size="small" busy={busy} onClose={onClose}>
      <form onSubmit={create}>
        <TextField
          label="Folder name"
          hideLabel
          placeholder="Folder name..."
          autoComplete="off"
          data-qv-focus-first
          value={name}
          onChange={setName}
        />
        <DialogFooter>
          <Button disabled={busy} onClick={onClose}>
            Cancel
          </Button>
          <Button type="submit" tone="primary" busy={busy}>
            Create
          </Button>
        </DialogFooter>
      </form>
    </ModalDialog>
  )
}
