import { useState, type FormEvent } from 'react'
import type { DialogProps } from '../../kit/panels/index.ts'
import { alertUser, Button, DialogFooter, ModalDialog, TextField } from '../../kit/ui/index.ts'
import { useApp } from '../state/useApp.ts'

export default function NewFolderDialog({ onClose }: DialogProps<'new_folder'>) {
  const { chat } = useApp()
  const [name, setName] = useState('')
  const [busy, setBusy] = useState(false)

  const create = async (event: FormEvent) => {
    event.preventDefault()
    if (busy) return
    if (!name.trim()) return alertUser('Please enter a folder name')
    setBusy(true)
    const folder = await chat.createFolder(name.trim())
    if (folder) onClose()
    else setBusy(false)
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
