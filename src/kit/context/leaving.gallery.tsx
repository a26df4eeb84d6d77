import { useState } from 'react'
import { createStore } from 'zustand/vanilla'
import { useAction, useForm, useQuickAddForm, useUnsavedWork } from '../data/index.ts'
import { useStore } from '../data/useStore.ts'
import type { GalleryEntry } from '../gallery/entries.ts'
import {
  AddButton,
  Button,
  DialogFooter,
  EditDialog,
  EditForm,
  ErrorNotices,
  IconButton,
  List,
  ModalDialog,
  ActionError,
  Row,
  TextField,
  Toasts,
  Toolbar,
  useOpenDialog,
  PanelWorkspace,
} from '../ui/index.ts'
import {
  createUnsavedInputTracker,
  UnsavedInputContext,
  useKeptForms,
  useView,
  type KeptForm,
} from './index.ts'

interface Request {
  answer: () => void
  fail: (error: Error) => void
}

/** Requests that wait for a click in `ServiceButtons`, the oldest first. */
const pendingRequests = createStore<readonly Request[]>(() => [])
const waitForService = () =>
  new Promise<void>((answer, fail) =>
    pendingRequests.setState([...pendingRequests.getState(), { answer, fail }], true),
  )

function ServiceButtons() {
  const [oldest] = useStore(pendingRequests)
  const createClickHandler = (answer: (request: Request) => void) => () => {
    if (!oldest) return
    pendingRequests.setState(pendingRequests.getState().slice(1), true)
    answer(oldest)
  }
  return (
    <Toolbar>
      <Button disabled={!oldest} onClick={createClickHandler(({ answer }) => answer())}>
        The service answers
      </Button>
      <Button
        disabled={!oldest}
        onClick={createClickHandler(({ fail }) => fail(new Error('The van is on the road.')))}
      >
        The service refuses
      </Button>
    </Toolbar>
  )
}

const van = { name: 'Big van' }

function VanForm({ onClose }: { onClose: () => void }) {
  const form = useForm(
    van,
    async (typed) => {
      await waitForService()
      van.name = typed.name
      return typed
    },
    { onSaved: onClose },
  )
  return (
    <EditForm form={form} label="Edit the van" canSave={form.dirty} onCancel={onClose} columns={1}>
      <TextField label="Name" {...form.field('name')} />
    </EditForm>
  )
}

/** Creates the same objects as the app does for each of its panels. */
function createPanel() {
  const store = createStore(() => ({ isOpen: true }))
  return {
    store,
    inputTracker: createUnsavedInputTracker(() => store.getState().isOpen, {
      question: 'Discard unsaved Van changes?',
    }),
  }
}

function Panel() {
  const [{ store, inputTracker }] = useState(createPanel)
  const { isOpen } = useStore(store)
  const [isSold, setSold] = useState(false)
  const setOpen = (next: boolean) => store.setState({ isOpen: next })
  const close = () => {
    if (inputTracker.confirmClose()) setOpen(false)
  }
  return (
    <>
      {isOpen && (
        <UnsavedInputContext value={inputTracker}>
          {!isSold && <VanForm onClose={close} />}
        </UnsavedInputContext>
      )}
      <Button onClick={isOpen ? close : () => setOpen(true)}>
        {isOpen ? 'Close panel' : 'Open panel'}
      </Button>
      {/* A deliberate bug: it removes the form without asking about unsaved input. */}
      <Button onClick={() => setSold(true)}>Sell the van</Button>
      <ServiceButtons />
    </>
  )
}

function DriverDialog({ onClose }: { onClose: () => void }) {
  const form = useForm(
    { driver: 'Tom' },
    async (typed) => {
      await waitForService()
      return typed
    },
    { onSaved: onClose },
  )
  return (
    <EditDialog form={form} title="Change the driver" size="small" onClose={onClose}>
      <TextField label="Driver" {...form.field('driver')} />
      <ServiceButtons />
    </EditDialog>
  )
}

/** Demonstrates a dialog without input, which can't be closed while its action is running. */
function SellDialog({ onClose }: { onClose: () => void }) {
  const action = useAction()
  return (
    <ModalDialog title="Sell the old van?" size="small" busy={action.busy} onClose={onClose}>
      <ServiceButtons />
      <DialogFooter>
        <ErrorNotices action={action} />
        <Button
          busy={action.busy}
          onClick={() => action.run('sell', () => waitForService().then(onClose))}
        >
          Sell it
        </Button>
      </DialogFooter>
    </ModalDialog>
  )
}

function Dialogs() {
  const [open, show, close] = useOpenDialog<'driver' | 'sell'>()
  return (
    <Toolbar>
      <Button onClick={() => show('driver')}>Change the driver</Button>
      <Button onClick={() => show('sell')}>Sell the old van</Button>
      {open === 'driver' && <DriverDialog onClose={close} />}
      {open === 'sell' && <SellDialog onClose={close} />}
    </Toolbar>
  )
}

const TRIPS = ['Harbor Street', 'Oak Lane']
const EMPTY = { report: '' }

function TripReportForm({ trip, onSaved }: { trip: string; onSaved: () => void }) {
  const form = useForm(
    EMPTY,
    async () => {
      await waitForService()
      return EMPTY
    },
    { onSaved },
  )
  return (
    <EditForm form={form} label={trip} onCancel={onSaved} columns={1}>
      <TextField label={`Report of ${trip}`} {...form.field('report')} />
    </EditForm>
  )
}

/**
 * Demonstrates a form whose unsaved text is kept while the user looks at something else in the
 * panel.
 */
function WeekNoteForm({ kept }: { kept: KeptForm }) {
  const form = useForm(
    EMPTY,
    async () => {
      await waitForService()
      return EMPTY
    },
    { kept },
  )
  return (
    <form onSubmit={form.submit}>
      <TextField label="Note of the week" {...form.field('report')} />
      <Button type="submit">Keep the note</Button>
    </form>
  )
}

/**
 * Demonstrates a list in which items can be added and deleted without waiting for the previous
 * request.
 */
function ShoppingList() {
  const [items, setItems] = useState(['Slate', 'Nails', 'Gutter'])
  const form = useQuickAddForm({ item: '' }, 'item', async ({ item }) => {
    await waitForService()
    setItems((all) => [...all, item])
  })
  const action = useAction()
  const remove = (item: string) =>
    action.run(`delete ${item}`, item, async () => {
      await waitForService()
      setItems((all) => all.filter((other) => other !== item))
    })
  return (
    <>
      <form aria-label="Shopping list" onSubmit={form.submit}>
        <TextField label="Item" {...form.field('item')} />
        <AddButton form={form} icon="add">
          Add item
        </AddButton>
        <ActionError>{form.error}</ActionError>
      </form>
      <ErrorNotices action={action} />
      <List aria-label="Items">
        {items.map((item) => (
          <Row
            key={item}
            title={item}
            actions={
              <IconButton
                icon="delete"
                label={`Delete ${item}`}
                busy={action.isBusy(`delete ${item}`)}
                onClick={() => void remove(item)}
              />
            }
          />
        ))}
      </List>
    </>
  )
}

/**
 * Demonstrates a form without `useForm`, which reports its unsaved input and its saves with
 * `useUnsavedWork`.
 */
function VanSignForm({ onSaved }: { onSaved: () => void }) {
  const [sign, setSign] = useState('')
  const unsaved = useUnsavedWork(sign, 'Discard this sign?')
  const save = () => unsaved.save(waitForService).then(onSaved, () => {})
  return (
    <>
      <TextField label="Sign on the van" value={sign} onChange={setSign} />
      <Button onClick={save}>Paint it</Button>
    </>
  )
}

type View = { at: 'list' | 'sign' } | { at: 'trip'; trip: string }

function Trips() {
  const { view, show, leave, inputTracker } = useView<View>({ at: 'list' }, 'Discard it?')
  const showList = () => leave({ at: 'list' })
  const kept = useKeptForms()
  return (
    <>
      <List aria-label="Trips">
        {TRIPS.map((trip) => (
          <Row key={trip} title={trip} onOpen={() => show({ at: 'trip', trip })} />
        ))}
        <Row title="Sign" onOpen={() => show({ at: 'sign' })} />
      </List>
      <UnsavedInputContext value={inputTracker}>
        {view.at === 'list' && <WeekNoteForm kept={kept.get('note')} />}
        {view.at === 'trip' && (
          <TripReportForm key={view.trip} trip={view.trip} onSaved={showList} />
        )}
        {view.at === 'sign' && <VanSignForm onSaved={showList} />}
      </UnsavedInputContext>
      {view.at !== 'list' && <Button onClick={() => show({ at: 'list' })}>Back to trips</Button>}
    </>
  )
}

function TripsPanel() {
  const [inputTracker] = useState(() => createUnsavedInputTracker(() => true))
  return (
    <PanelWorkspace panel="trips" isOpen>
      <UnsavedInputContext value={inputTracker}>
        <Trips />
        <Toasts />
      </UnsavedInputContext>
    </PanelWorkspace>
  )
}

export default {
  title: 'Leaving typed text',
  examples: {
    'A panel that asks before it closes': Panel,
    'Dialogs whose work hangs': Dialogs,
    'Line after line': ShoppingList,
    'Forms of which one is open at a time': TripsPanel,
  },
} satisfies GalleryEntry
