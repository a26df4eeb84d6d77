import { useState } from 'react'
import type { GalleryEntry } from '../../gallery/entries.ts'
import { Button } from '../controls/Button.tsx'
import { TextField } from '../fields/TextField.tsx'
import { Menu } from './Menu.tsx'
import { DialogFooter, ModalDialog } from './ModalDialog.tsx'
import { Popover } from './Popover.tsx'

export default {
  title: 'Dialogs and menus',
  examples: {
    Dialog: () => {
      const [open, setOpen] = useState(false)
      const [name, setName] = useState('Harbor Street')
      return (
        <>
          <Button onClick={() => setOpen(true)}>Rename project</Button>
          {open && (
            <ModalDialog title="Rename project" size="small" onClose={() => setOpen(false)}>
              <TextField label="Name" value={name} onChange={setName} />
              <DialogFooter>
                <Priority />
                <Button onClick={() => setOpen(false)}>Cancel</Button>
                <Button tone="primary" onClick={() => setOpen(false)}>
                  Rename
                </Button>
              </DialogFooter>
            </ModalDialog>
          )}
        </>
      )
    },
    Menus: () => (
      <div className="qv-gallery-row">
        <Priority />
        <Menu
          label="Conversation"
          items={[
            { label: 'Rename', icon: 'edit', onSelect: () => {} },
            {
              label: 'Share',
              icon: 'link',
              note: 'With people of this account',
              onSelect: () => {},
            },
            { label: 'Export', icon: 'download', disabled: true, onSelect: () => {} },
            'line',
            { label: 'Delete', icon: 'delete', tone: 'danger', onSelect: () => {} },
          ]}
        />
      </div>
    ),
    Popover: () => {
      const [button, setButton] = useState<HTMLButtonElement | null>(null)
      const [open, setOpen] = useState(false)
      return (
        <>
          <Button ref={setButton} aria-expanded={open} onClick={() => setOpen(!open)}>
            Filters
          </Button>
          {open && (
            <Popover
              anchor={button}
              onClose={() => setOpen(false)}
              aria-label="Filters"
              role="dialog"
            >
              <TextField label="City" value="" onChange={() => {}} />
            </Popover>
          )}
        </>
      )
    },
  },
} satisfies GalleryEntry

function Priority() {
  const [priority, setPriority] = useState('Medium')
  return (
    <Menu
      label="Priority"
      align="start"
      items={['High', 'Medium', 'Low'].map((label) => ({
        label,
        checked: label === priority,
        onSelect: () => setPriority(label),
      }))}
      trigger={(props) => (
        <Button tone="quiet" {...props}>
          {priority}
        </Button>
      )}
    />
  )
}
