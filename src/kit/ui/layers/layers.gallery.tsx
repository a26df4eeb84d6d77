/*
 * Shows dialogs, menus and a popover in small working examples for the gallery. Each stateful
 * example keeps its data in local React state, so saving changes only what is on screen and is
 * lost on unmounting. Overlays are mounted only while their state says so, and closing means
 * resetting that state through the callback that the overlay receives. The menu at the end serves
 * two examples: on its own, and inside a dialog's form.
 */
import { useState } from 'react'
import { useUnsavedWorkTracker } from '../../data/useUnsavedWorkTracker.ts'
import { useForm } from '../../data/useForm.ts'
import type { GalleryEntry } from '../../gallery/entries.ts'
import { Button } from '../controls/Button.tsx'
import { CheckboxField } from '../fields/CheckboxField.tsx'
import { EditFormDialog } from '../fields/EditFormDialog.tsx'
import { TextField } from '../fields/TextField.tsx'
import { Menu } from './Menu.tsx'
import { DialogFooter, ModalDialog } from './ModalDialog.tsx'
import { Popover } from './Popover.tsx'

/**
 * Examples that call hooks have to be rendered as components, since a plain call would add their
 * hooks to those of the caller.
 */
export default {
  title: 'Dialogs and menus',
  examples: {
    'A dialog, plain and with fields': () => {
      // One value for both dialogs means that they can't be open together; the empty string stands
      // for none.
      const [open, setOpen] = useState('')
      const [tells, setTells] = useState(false)
      const [project, setProject] = useState({ name: 'Harbor Street' })
      const saveProject = (newProject: typeof project) => {
        setProject(newProject)
        return newProject
      }
      // The form lives outside the dialog, so its state isn't tied to the dialog being mounted.
      // Closing happens in `onSaved`, not on submit, so the dialog stays until the save is done.
      const form = useForm(project, saveProject, { onSaved: () => setOpen('') })
      return (
        <div className="qv-gallery-row">
          <Button onClick={() => setOpen('share')}>Share project</Button>
          <Button onClick={() => setOpen('rename')}>Rename project</Button>
          {open === 'share' && (
            <ModalDialog title="Share project" size="small" onClose={() => setOpen('')}>
              <p>{project.name} is shared with Priya Raman.</p>
              <CheckboxField label="Tell her by email" value={tells} onChange={setTells} />
              <DialogFooter>
                <Button onClick={() => setOpen('')}>Stop sharing</Button>
              </DialogFooter>
            </ModalDialog>
          )}
          {open === 'rename' && (
            <EditFormDialog
              form={form}
              title="Rename project"
              saveLabel="Rename"
              canSave={form.values.name.trim() !== ''}
              size="small"
              onClose={() => setOpen('')}
            >
              <TextField label="Name" required {...form.field('name')} />
              <MenuExample />
            </EditFormDialog>
          )}
        </div>
      )
    },
    'A dialog that a form opens': () => {
      // The dialog is a child of the outer form here, which is the case that would put one form
      // inside another.
      const [project, setProject] = useState({ name: 'Harbor Street' })
      const saveProject = (editedProject: typeof project) => {
        setProject(editedProject)
        return editedProject
      }
      const [isOpen, setOpen] = useState(false)
      const [sent, setSent] = useState('')
      const form = useForm(project, saveProject, { onSaved: () => setOpen(false) })
      return (
        <form
          className="qv-gallery-row"
          onSubmit={(event) => {
            // Without this, the browser would submit the letter form itself and load a page, which
            // would reset the example. React passes events up its own tree, even out of a portal,
            // so a submit event of the dialog that nobody stops would arrive here too and show up
            // in the output.
            event.preventDefault()
            setSent('The letter is sent')
          }}
        >
          <Button onClick={() => setOpen(true)}>About {project.name}</Button>
          <Button type="submit">Send letter</Button>
          <output aria-label="Letter">{sent}</output>
          {isOpen && (
            <EditFormDialog
              form={form}
              title="Change the subject"
              size="small"
              onClose={() => setOpen(false)}
            >
              <TextField label="Subject" {...form.field('name')} />
            </EditFormDialog>
          )}
        </form>
      )
    },
    'A dialog that asks before it closes': () => {
      const [open, setOpen] = useState(false)
      // The dialog has no fields, so being open is itself what is passed as unsaved work. Closing
      // goes through `confirmDiscard`, and `setOpen(false)` runs only as its callback.
      const unsaved = useUnsavedWorkTracker(open, { question: 'Discard this letter?' })
      return (
        <>
          <Button onClick={() => setOpen(true)}>Write a letter</Button>
          {open && (
            <ModalDialog
              title="Letter"
              onClose={() => unsaved.confirmDiscard(() => setOpen(false))}
            >
              <p>Dear Dana, the shingles have arrived.</p>
            </ModalDialog>
          )}
        </>
      )
    },
    Menus: () => (
      <div className="qv-gallery-row">
        <MenuExample />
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
      // The button is kept in state rather than in a ref, because setting it renders again and
      // hands the popover the element. With a null anchor, the popover's effect returns before it
      // shows or positions anything.
      const [button, setButton] = useState<HTMLButtonElement | null>(null)
      // The button has to close the popover itself, as a click on the anchor doesn't count as
      // outside. That also keeps `onClose` and the toggle from both acting on one click.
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

/**
 * Each use has its own priority, which starts at Medium. In the rename dialog it isn't part of the
 * form's values, so saving ignores it.
 */
function MenuExample() {
  const [priority, setPriority] = useState('Medium')
  return (
    <Menu
      label="Priority"
      align="start"
      items={['High', 'Medium', 'Low'].map((label) => ({
        label,
        checked: label === priority,
        // The checkmark follows from the state: after High is selected, only its label equals
        // `priority`, and the trigger shows High as well.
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
