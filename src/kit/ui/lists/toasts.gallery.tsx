import { PanelWorkspace } from '../../ui/index.ts'
import { useState } from 'react'
import { useForm } from '../../data/index.ts'
import type { GalleryEntry } from '../../gallery/entries.ts'
import { Button } from '../controls/Button.tsx'
import { SavedOutOfViewMessage } from '../controls/SavedOutOfViewMessage.tsx'
import { FormFooter } from '../fields/FormFooter.tsx'
import { TextAreaField } from '../fields/TextAreaField.tsx'
import { TextField } from '../fields/TextField.tsx'
import { PanelFrame } from '../header/PanelFrame.tsx'
import { List, Row } from './Row.tsx'
import { useToast } from '../../data/useToast.ts'

const PARTS = Array.from({ length: 30 }, (_, index) => `Part ${index + 1}`)

function PanelToastsExample() {
  const [counts, setCounts] = useState<Record<string, number>>({})
  const [isNoteOpen, setNoteOpen] = useState(false)
  const toast = useToast(1500)
  const addPartToOrder = (part: string) => {
    setCounts((now) => ({ ...now, [part]: (now[part] ?? 0) + 1 }))
    toast(`Added ${part}.`)
  }
  return (
    <PanelFrame
      isOpen
      title="Order"
      onClose={() => {}}
      actions={
        <>
          <Button size="small" onClick={() => toast('The printer is busy.', 'error')}>
            Print
          </Button>
          <Button
            size="small"
            onClick={() => toast('Two pictures were left out.', 'warning', 'until-dismissed')}
          >
            Copy
          </Button>
          <Button size="small" onClick={() => setNoteOpen(true)}>
            Write a note
          </Button>
        </>
      }
    >
      {isNoteOpen ? (
        <DialogToastExample onClose={() => setNoteOpen(false)} />
      ) : (
        <List aria-label="Parts">
          {PARTS.map((part) => (
            <Row
              key={part}
              title={part}
              endContent={counts[part] ?? 0}
              actions={
                <Button
                  size="small"
                  aria-label={`Add ${part}`}
                  onClick={() => addPartToOrder(part)}
                >
                  Add
                </Button>
              }
            />
          ))}
        </List>
      )}
    </PanelFrame>
  )
}

function DialogToastExample({ onClose }: { onClose: () => void }) {
  const toast = useToast()
  const form = useForm({ to: '', text: '', end: '' }, (note) => {
    toast(<SavedOutOfViewMessage day="2026-11-12" message="The note is saved." onShow={onClose} />)
    return note
  })
  return (
    <form onSubmit={form.submit}>
      <TextField label="To" {...form.field('to')} />
      <TextAreaField label="Note" rows={10} {...form.field('text')} />
      <TextField label="Greeting" {...form.field('end')} />
      <FormFooter form={form} onCancel={onClose} />
    </form>
  )
}

export default {
  title: 'What came of a press',
  examples: {
    'Over the foot of a panel': () => (
      <div className="qv-gallery-panel">
        <PanelWorkspace panel="order" isOpen>
          <PanelToastsExample />
        </PanelWorkspace>
      </div>
    ),
  },
} satisfies GalleryEntry
