/*
 * Shows forms, dialogs and a list whose saves hang until someone answers them by hand. Each
 * simulated save puts its resolve and reject functions into one module-wide queue, and the
 * response buttons take the oldest entry out and settle it. All examples share that queue, so
 * buttons in one example can also settle a save that was started in another. The default export
 * gives the gallery a title for each example component.
 */
import { useState } from 'react'
import { createStore } from 'zustand/vanilla'
import { useActionRunner, useForm, useQuickAddForm, useUnsavedWorkTracker } from '../data/index.ts'
import { useStore } from '../data/useStore.ts'
import type { GalleryEntry } from '../gallery/entries.ts'
import {
  AddFormSubmitButton,
  Button,
  DialogFooter,
  EditFormDialog,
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
  useOpenDialogState,
  PanelWorkspace,
} from '../ui/index.ts'
import {
  createUnsavedInputTracker,
  UnsavedInputContext,
  useKeptForms,
  useViewNavigation,
  type KeptForm,
} from './index.ts'

/**
 * The two ends of one promise from `waitForSimulatedResponse`. Calling either one settles the save
 * that waits for it.
 */
interface Request {
  answer: () => void
  fail: (error: Error) => void
}

/** Requests that wait for a click in `SimulatedResponseButtons`, the oldest first. */
const pendingRequests = createStore<readonly Request[]>(() => [])
/**
 * The promise stays pending until a button settles it, as there is no timeout. The `true` makes
 * the store replace its state: merging, the default, would turn the array into a plain object, and
 * `SimulatedResponseButtons` could no longer destructure it.
 */
const waitForSimulatedResponse = () =>
  new Promise<void>((answer, fail) =>
    pendingRequests.setState([...pendingRequests.getState(), { answer, fail }], true),
  )

/**
 * Settles requests in the order in which they were made. With an empty queue `oldest` is
 * undefined, which disables both buttons.
 */
function SimulatedResponseButtons() {
  const [oldest] = useStore(pendingRequests)
  // Takes the request out of the queue before settling it, so that no second click can reach it.
  // New requests are appended at the end, so one that arrives after rendering doesn't change which
  // is first.
  const createHandlerForOldestRequest = (answer: (request: Request) => void) => () => {
    if (!oldest) return
    pendingRequests.setState(pendingRequests.getState().slice(1), true)
    answer(oldest)
  }
  return (
    <Toolbar>
      <Button disabled={!oldest} onClick={createHandlerForOldestRequest(({ answer }) => answer())}>
        The service answers
      </Button>
      <Button
        disabled={!oldest}
        onClick={createHandlerForOldestRequest(({ fail }) =>
          fail(new Error('The van is on the road.')),
        )}
      >
        The service refuses
      </Button>
    </Toolbar>
  )
}

/**
 * Lives outside the component so that a saved name is still there when the panel is closed and
 * opened again, which mounts a new form.
 */
const van = { name: 'Big van' }

function EditFormExample({ onClose }: { onClose: () => void }) {
  const form = useForm(
    van,
    async (values) => {
      // A refusal throws here, so `van.name` keeps its old value. It changes only after the
      // service has answered.
      await waitForSimulatedResponse()
      van.name = values.name
      return values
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
function createPanelWithInputTracker() {
  // The tracker gets a function instead of a value, so it reads `isOpen` from the store at the
  // moment it needs it.
  const store = createStore(() => ({ isOpen: true }))
  return {
    store,
    inputTracker: createUnsavedInputTracker(() => store.getState().isOpen, {
      question: 'Discard unsaved Van changes?',
    }),
  }
}

function PanelCloseConfirmationExample() {
  // Passing the function itself lets React call it only for the first render. The store and the
  // tracker must stay the same objects, because the open state and the context value depend on
  // them.
  const [{ store, inputTracker }] = useState(createPanelWithInputTracker)
  const { isOpen } = useStore(store)
  // Nothing sets this back to false, so the form stays away even if the panel is closed and
  // reopened.
  const [isSold, setSold] = useState(false)
  const setOpen = (isNowOpen: boolean) => store.setState({ isOpen: isNowOpen })
  // Used by the panel button and, as `onClose`, by the form after saving or cancelling. If
  // `confirmClose()` returns false, the store isn't touched and the panel stays open.
  const closePanelIfConfirmed = () => {
    if (inputTracker.confirmClose()) setOpen(false)
  }
  return (
    <>
      {isOpen && (
        <UnsavedInputContext value={inputTracker}>
          {!isSold && <EditFormExample onClose={closePanelIfConfirmed} />}
        </UnsavedInputContext>
      )}
      <Button onClick={isOpen ? closePanelIfConfirmed : () => setOpen(true)}>
        {isOpen ? 'Close panel' : 'Open panel'}
      </Button>
      {/* A deliberate bug: it removes the form without asking about unsaved input. */}
      <Button onClick={() => setSold(true)}>Sell the van</Button>
      <SimulatedResponseButtons />
    </>
  )
}

/**
 * The response buttons are inside the dialog, so its hanging save can be answered without leaving
 * it.
 */
function FormDialogExample({ onClose }: { onClose: () => void }) {
  const form = useForm(
    { driver: 'Tom' },
    async (values) => {
      await waitForSimulatedResponse()
      return values
    },
    { onSaved: onClose },
  )
  return (
    <EditFormDialog form={form} title="Change the driver" size="small" onClose={onClose}>
      <TextField label="Driver" {...form.field('driver')} />
      <SimulatedResponseButtons />
    </EditFormDialog>
  )
}

/** Demonstrates a dialog without input, which can't be closed while its action is running. */
function ConfirmDialogExample({ onClose }: { onClose: () => void }) {
  // The same runner feeds the busy state of the dialog and the button as well as the error
  // notices. `onClose` is chained to the answer, so a refusal skips it and the dialog stays open.
  const action = useActionRunner()
  return (
    <ModalDialog title="Sell the old van?" size="small" busy={action.busy} onClose={onClose}>
      <SimulatedResponseButtons />
      <DialogFooter>
        <ErrorNotices actionRunner={action} />
        <Button
          busy={action.busy}
          onClick={() => action.run('sell', () => waitForSimulatedResponse().then(onClose))}
        >
          Sell it
        </Button>
      </DialogFooter>
    </ModalDialog>
  )
}

/**
 * `open` is compared with one name per dialog, so at most one of the two is mounted.
 */
function DialogExamples() {
  const [open, show, close] = useOpenDialogState<'driver' | 'sell'>()
  return (
    <Toolbar>
      <Button onClick={() => show('driver')}>Change the driver</Button>
      <Button onClick={() => show('sell')}>Sell the old van</Button>
      {open === 'driver' && <FormDialogExample onClose={close} />}
      {open === 'sell' && <ConfirmDialogExample onClose={close} />}
    </Toolbar>
  )
}

/**
 * Each name is also the row key and the `trip` of the view, so the names have to be unique.
 */
const TRIPS = ['Harbor Street', 'Oak Lane']
/**
 * Both the starting values and the result of the saves below. The typed report isn't stored
 * anywhere.
 */
const EMPTY = { report: '' }

function TripReportFormExample({ trip, onSaved }: { trip: string; onSaved: () => void }) {
  const form = useForm(
    EMPTY,
    async () => {
      await waitForSimulatedResponse()
      return EMPTY
    },
    { onSaved },
  )
  // Cancelling and saving both end in `onSaved`, which returns to the list of trips.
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
function KeptFormExample({ keptForm }: { keptForm: KeptForm }) {
  const form = useForm(
    EMPTY,
    async () => {
      await waitForSimulatedResponse()
      return EMPTY
    },
    { keptForm },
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
  // An item's text is also its row key and part of the name of its delete action.
  const [items, setItems] = useState(['Slate', 'Nails', 'Gutter'])
  const form = useQuickAddForm({ item: '' }, 'item', async ({ item }) => {
    await waitForSimulatedResponse()
    setItems((all) => [...all, item])
  })
  const action = useActionRunner()
  // Each item has an action name of its own, such as `delete Slate`, so only its row shows as
  // busy. The name must match the one passed to `isBusy` below.
  const deleteListItem = (item: string) =>
    action.run(`delete ${item}`, item, async () => {
      await waitForSimulatedResponse()
      // The updater works on the current list, because other requests may have finished during the
      // wait. If Slate and Nails are deleted together, filtering the `items` of this render would
      // bring Slate back when the answer for Nails arrives.
      setItems((all) => all.filter((other) => other !== item))
    })
  return (
    <>
      <form aria-label="Shopping list" onSubmit={form.submit}>
        <TextField label="Item" {...form.field('item')} />
        <AddFormSubmitButton form={form} icon="add">
          Add item
        </AddFormSubmitButton>
        <ActionError>{form.error}</ActionError>
      </form>
      <ErrorNotices actionRunner={action} />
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
                onClick={() => void deleteListItem(item)}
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
 * `useUnsavedWorkTracker`.
 */
function UnsavedWorkExample({ onSaved }: { onSaved: () => void }) {
  const [sign, setSign] = useState('')
  const unsaved = useUnsavedWorkTracker(sign, { question: 'Discard this sign?' })
  // `trackSave` gets the function, not a running promise, and starts the save itself. The empty
  // second handler absorbs a refusal: `onSaved` doesn't run, so the view stays and the text
  // remains in `sign`.
  const saveSign = () => unsaved.trackSave(waitForSimulatedResponse).then(onSaved, () => {})
  return (
    <>
      <TextField label="Sign on the van" value={sign} onChange={setSign} />
      <Button onClick={saveSign}>Paint it</Button>
    </>
  )
}

/**
 * Only the `trip` view carries a trip name, so TypeScript allows `view.trip` only after `at` has
 * been checked.
 */
type View = { at: 'list' | 'sign' } | { at: 'trip'; trip: string }

/**
 * Shows one view at a time below the list of trips. The `key` on the report form gives each trip
 * its own form: going from Harbor Street to Oak Lane mounts a new one instead of reusing the first
 * one's state.
 */
function ViewNavigationExample() {
  const { view, show, leave, inputTracker } = useViewNavigation<View>({ at: 'list' }, 'Discard it?')
  const showTripList = () => leave({ at: 'list' })
  // Kept here, above the views, because `KeptFormExample` unmounts whenever another view is shown.
  // A note typed before opening Oak Lane is therefore still there on return.
  const keptForms = useKeptForms()
  return (
    <>
      <List aria-label="Trips">
        {TRIPS.map((trip) => (
          <Row key={trip} title={trip} onOpen={() => show({ at: 'trip', trip })} />
        ))}
        <Row title="Sign" onOpen={() => show({ at: 'sign' })} />
      </List>
      <UnsavedInputContext value={inputTracker}>
        {view.at === 'list' && <KeptFormExample keptForm={keptForms.getOrCreate('note')} />}
        {view.at === 'trip' && (
          <TripReportFormExample key={view.trip} trip={view.trip} onSaved={showTripList} />
        )}
        {view.at === 'sign' && <UnsavedWorkExample onSaved={showTripList} />}
      </UnsavedInputContext>
      {view.at !== 'list' && <Button onClick={() => show({ at: 'list' })}>Back to trips</Button>}
    </>
  )
}

function PanelWithUnsavedInputExample() {
  // This panel has no close button, so its tracker is told that it is open at all times. The views
  // inside report to the nearer tracker from `useViewNavigation`.
  const [inputTracker] = useState(() => createUnsavedInputTracker(() => true))
  return (
    <PanelWorkspace panel="trips" isOpen>
      <UnsavedInputContext value={inputTracker}>
        <ViewNavigationExample />
        <Toasts />
      </UnsavedInputContext>
    </PanelWorkspace>
  )
}

export default {
  title: 'Leaving unsaved input',
  examples: {
    'A panel that asks before it closes': PanelCloseConfirmationExample,
    'Dialogs whose work hangs': DialogExamples,
    'Line after line': ShoppingList,
    'Forms of which one is open at a time': PanelWithUnsavedInputExample,
  },
} satisfies GalleryEntry
