import { useState } from 'react'
import { useForm, useUnsaved } from '../data/index.ts'
import type { GalleryEntry } from '../gallery/entries.ts'
import { Button, EditForm, List, Row, TextField, Toolbar } from '../ui/index.ts'
import { createTypedTexts, TypedTextsContext, useView } from './index.ts'

/** The service answers the oldest request of all examples when its buttons say so. */
const waiting: { answer: () => void; fail: (error: Error) => void }[] = []
const ask = () => new Promise<void>((answer, fail) => void waiting.push({ answer, fail }))

const Service = () => (
  <Toolbar>
    <Button onClick={() => waiting.shift()?.answer()}>The service answers</Button>
    <Button onClick={() => waiting.shift()?.fail(new Error('The van is on the road.'))}>
      The service refuses
    </Button>
  </Toolbar>
)

const van = { name: 'Big van' }

function VanForm({ onClose }: { onClose: () => void }) {
  const form = useForm(
    van,
    async (typed) => {
      await ask()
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
    if (texts.mayClose('Discard unsaved Van changes?')) setOpen(false)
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
      </Button>
      <Service />
    </>
  )
}

const TRIPS = ['Harbor Street', 'Oak Lane']
const EMPTY = { report: '' }

/** What is written about a trip waits for the user's way back to it. */
function Report({ trip, onSaved }: { trip: string; onSaved: () => void }) {
  const form = useForm(
    EMPTY,
    async () => {
      await ask()
      return EMPTY
    },
    { onSaved, keptAs: `report ${trip}` },
  )
  return (
    <EditForm form={form} label={trip} onCancel={onSaved} columns={1}>
      <TextField label={`Report of ${trip}`} {...form.field('report')} />
    </EditForm>
  )
}

/** No form, so it says itself what is typed there and when it is being saved. */
function Sign({ onSaved }: { onSaved: () => void }) {
  const [sign, setSign] = useState('')
  const unsaved = useUnsaved(sign, 'Discard this sign?')
  const save = () => unsaved.save(ask).then(onSaved, () => {})
  return (
    <>
      <TextField label="Sign on the van" value={sign} onChange={setSign} />
      <Button onClick={save}>Paint it</Button>
    </>
  )
}

type View = { at: 'list' | 'sign' } | { at: 'trip'; trip: string }

function Trips() {
  const { view, show, leave, typed } = useView<View>({ at: 'list' }, 'Discard it?')
  const toList = () => leave({ at: 'list' })
  return (
    <>
      {view.at === 'list' && (
        <List aria-label="Trips">
          {TRIPS.map((trip) => (
            <Row key={trip} title={trip} onOpen={() => show({ at: 'trip', trip })} />
          ))}
          <Row title="Sign" onOpen={() => show({ at: 'sign' })} />
        </List>
      )}
      {view.at === 'trip' && <Report key={view.trip} trip={view.trip} onSaved={toList} />}
      <TypedTextsContext value={typed}>
        {view.at === 'sign' && <Sign onSaved={toList} />}
      </TypedTextsContext>
      {view.at !== 'list' && <Button onClick={() => show({ at: 'list' })}>Back to trips</Button>}
    </>
  )
}

function TripsPanel() {
  const [texts] = useState(() => createTypedTexts(() => true))
  return (
    <TypedTextsContext value={texts}>
      <Trips />
    </TypedTextsContext>
  )
}

export default {
  title: 'Leaving typed text',
  examples: {
    'A panel that asks before it closes': Panel,
    'Forms of which one is open at a time': TripsPanel,
  },
} satisfies GalleryEntry
