import { useState } from 'react'
import { useForm } from '../data/index.ts'
import type { GalleryEntry } from '../gallery/entries.ts'
import { Button, EditForm, TextField } from '../ui/index.ts'
import { createTypedTexts, TypedTextsContext } from './index.ts'

const van = { name: 'Big van' }
/** The service answers when the buttons below say so. */
let service = { answer: () => {}, fail: (_error: Error) => {} }

function VanForm({ onClose }: { onClose: () => void }) {
  const form = useForm(
    van,
    async (typed) => {
      await new Promise<void>((answer, fail) => {
        service = { answer, fail }
      })
      van.name = typed.name
      return typed
    },
    { onSaved: onClose },
  )
  return (
    <EditForm form={form} label="Edit the van" onCancel={onClose} columns={1}>
      <TextField label="Name" {...form.field('name')} />
    </EditForm>
  )
}

/** The app does the same around each of its panels. */
function Panel() {
  const [isOpen, setOpen] = useState(true)
  const [texts] = useState(() => createTypedTexts(() => true))
  const close = () => {
    if (texts.mayLeave('Discard unsaved Van changes?')) setOpen(false)
  }
  return (
    <>
      {isOpen && (
        <TypedTextsContext value={texts}>
          <VanForm onClose={close} />
        </TypedTextsContext>
      )}
      <Button onClick={isOpen ? close : () => setOpen(true)}>
        {isOpen ? 'Close panel' : 'Open panel'}
      </Button>{' '}
      <Button onClick={() => service.answer()}>The service answers</Button>{' '}
      <Button onClick={() => service.fail(new Error('The van is on the road.'))}>
        The service refuses
      </Button>
    </>
  )
}

export default {
  title: 'Leaving typed text',
  examples: { 'A panel that asks before it closes': Panel },
} satisfies GalleryEntry
