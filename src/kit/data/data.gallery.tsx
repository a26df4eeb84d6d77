import { useState } from 'react'
import { RequestError } from '../../lib/http.ts'
import { pause } from '../../lib/pause.ts'
import { changeSession, personaName } from '../../lib/session.ts'
import { formatElapsed } from '../../lib/time.ts'
import type { GalleryEntry } from '../gallery/entries.ts'
import {
  Button,
  CheckboxField,
  InlineConfirmation,
  EditForm,
  DetailList,
  ErrorNotices,
  IconButton,
  List,
  LoadMoreAtListEnd,
  ListOrStatus,
  Notice,
  Pagination,
  RecordOrStatus,
  Row,
  SearchField,
  SelectField,
  TextAreaField,
  TextField,
  Toolbar,
  useToast,
} from '../ui/index.ts'
import {
  useActionRunner,
  useClock,
  useSessionDraft,
  useForm,
  useIncrementallyRenderedList,
  useLoad,
  usePagedList,
  usePoll,
  type Page,
  useProviderSignIn,
  useLoadRecord,
  useSession,
  useUnsavedWorkTracker,
} from './index.ts'

const STREETS = ['Harbor', 'Milton', 'Oak', 'Station', 'Church', 'Mill', 'Park', 'Lake']
let jobs = Array.from({ length: 40 }, (_, id) => ({
  id,
  title: `${STREETS[id % STREETS.length]} Street ${id + 1}`,
}))

let isDown = false

async function loadJobs(page: number, search: string) {
  if (search === 'slow' && page > 1) await pause(30_000)
  if (isDown) throw new Error('The jobs could not be loaded.')
  const words = search === 'slow' ? '' : search.toLowerCase()
  const found = jobs.filter(({ title }) => title.toLowerCase().includes(words))
  const items = found.slice(page * 5 - 5, page * 5)
  return { items, hasMore: page * 5 < found.length, pages: Math.ceil(found.length / 5) }
}

function PagedListExample() {
  const [search, setSearch] = useState('')
  const list = usePagedList(['jobs', search], (page) => loadJobs(page, search), {
    keepPreviousData: true,
  })
  const action = useActionRunner()
  const toast = useToast()

  const finishJob = (id: number) =>
    action.run(`finish ${id}`, async () => {
      jobs = jobs.filter((job) => job.id !== id)
      await list.reload()
      toast('Finished')
    })

  return (
    <>
      <Toolbar>
        <SearchField label="Search jobs" value={search} onChange={setSearch} />
        <OfflineCheckbox />
      </Toolbar>
      <ListOrStatus
        loadState={list}
        actionRunner={action}
        count={list.items.length}
        empty={{ title: 'No jobs yet' }}
        onClear={search !== '' && (() => setSearch(''))}
      >
        <List>
          {list.items.map(({ id, title }) => (
            <Row
              key={id}
              title={title}
              actions={
                <Button size="small" onClick={() => finishJob(id)}>
                  Finish
                </Button>
              }
            />
          ))}
        </List>
        {list.hasMore && (
          <Button busy={list.loadingMore} onClick={list.showMore}>
            Show more
          </Button>
        )}
        <Pagination
          label="Jobs"
          page={list.page}
          pages={list.data?.lastResponse.pages ?? 1}
          onChange={list.goTo}
        />
      </ListOrStatus>
    </>
  )
}

interface Receipts extends Page {
  next: number
}

/** Loads the next receipts. Only the response for the previous page contains their offset. */
async function loadSampleReceipts(shouldFail: boolean, previousPage?: Receipts) {
  await pause(200)
  if (shouldFail) throw new Error('The receipts could not be loaded.')
  const from = previousPage?.next ?? 0
  const items = Array.from({ length: 10 }, (_, index) => ({ id: from + index + 1 }))
  return { items, next: from + 10, hasMore: from < 90 }
}

function CursorPaginationExample() {
  const [isMissing, setMissing] = useState(false)
  const list = usePagedList(['receipts'], (_page, _signal, before?: Receipts) =>
    loadSampleReceipts(isMissing, before),
  )
  return (
    <>
      <CheckboxField label="More receipts fail" value={isMissing} onChange={setMissing} />
      <div className="qv-gallery-scroll" role="region" aria-label="Receipts">
        <ListOrStatus
          loadState={list}
          count={list.items.length}
          empty={{ title: 'No receipts yet' }}
        >
          <List>
            {list.items.map(({ id }) => (
              <Row key={id} title={`Receipt ${id}`} onOpen={() => {}} />
            ))}
          </List>
          <LoadMoreAtListEnd list={list} />
        </ListOrStatus>
      </div>
    </>
  )
}

const NAILS = Array.from({ length: 500 }, (_, index) => `Nail ${index + 1}`)

function InfiniteListExample() {
  const renderedNails = useIncrementallyRenderedList(NAILS, 'nails')
  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- The arrow keys scroll it.
    <div className="qv-gallery-scroll" role="region" aria-label="Nails" tabIndex={0}>
      <List>
        {renderedNails.items.map((nail) => (
          <Row key={nail} title={nail} />
        ))}
      </List>
      <LoadMoreAtListEnd list={renderedNails} />
    </div>
  )
}

function ProviderSignInExample() {
  const [returns, setReturns] = useState(0)
  const action = useActionRunner()
  const signIn = useProviderSignIn(() => setReturns((count) => count + 1))
  return (
    <>
      <Button onClick={() => action.run('sign in', () => signIn('/gallery.html?piece=bank'))}>
        Connect the bank
      </Button>
      <ErrorNotices actionRunner={action} />
      {returns > 0 && <p>Back from the bank ({returns})</p>}
    </>
  )
}

function OfflineCheckbox() {
  const [isOn, setOn] = useState(isDown)
  const setOffline = (isOffline: boolean) => {
    isDown = isOffline
    setOn(isOffline)
  }
  return <CheckboxField label="No connection" value={isOn} onChange={setOffline} />
}

let ladders = [
  { id: 1, name: 'Long ladder', feet: '32', note: 'On the big van' },
  { id: 2, name: 'Roof ladder', feet: '18', note: '' },
]
const NEW_LADDER = { id: 0, name: '', feet: '', note: '' }
type Ladder = typeof NEW_LADDER

const nameTakenError = new RequestError('This name is taken.', 'http', 422, {
  errors: { name: ['This name is taken.'] },
})

async function saveLadder(ladder: Ladder) {
  const others = ladders.filter(({ id }) => id !== ladder.id)
  if (others.some(({ name }) => name === ladder.name)) throw nameTakenError
  const saved = { ...ladder, id: ladder.id || ladders.length + 1 }
  ladders = ladder.id
    ? ladders.map((each) => (each.id === ladder.id ? saved : each))
    : [...ladders, saved]
  return saved
}

function RecordListExample() {
  const list = useLoad(['ladders'], async () => ladders)
  const [edited, setEdited] = useState<Ladder | null>(null)
  const form = edited && (
    <LadderForm
      key={edited.id}
      ladder={edited}
      onSaved={list.reload}
      onClose={() => setEdited(null)}
    />
  )
  return (
    <>
      <Toolbar>
        <Button tone="primary" icon="add" onClick={() => setEdited(NEW_LADDER)}>
          New ladder
        </Button>
      </Toolbar>
      {edited?.id === 0 && form}
      <ListOrStatus loadState={list} count={list.data?.length} empty={{ title: 'No ladders yet' }}>
        <List>
          {list.data?.map((ladder) =>
            ladder.id === edited?.id ? (
              <li key={ladder.id}>{form}</li>
            ) : (
              <Row
                key={ladder.id}
                title={ladder.name}
                note={ladder.note}
                endContent={`${ladder.feet} ft`}
                actions={
                  <>
                    <IconButton
                      icon="edit"
                      label={`Edit ${ladder.name}`}
                      onClick={() => setEdited(ladder)}
                    />
                    <InlineConfirmation
                      question={`Delete ${ladder.name}?`}
                      confirmLabel="Delete"
                      onConfirm={async () => {
                        ladders = ladders.filter(({ id }) => id !== ladder.id)
                        await list.reload()
                      }}
                      trigger={(props) => (
                        <IconButton icon="delete" label={`Delete ${ladder.name}`} {...props} />
                      )}
                    />
                  </>
                }
              />
            ),
          )}
        </List>
      </ListOrStatus>
    </>
  )
}

function RecordLoadingExample() {
  const ladder = useLoadRecord(['longest ladder'], async () => {
    if (isDown) throw new Error('The ladder could not be loaded.')
    return ladders.toSorted((one, other) => Number(other.feet) - Number(one.feet))[0] ?? NEW_LADDER
  })
  return (
    <>
      <Button icon="refresh" busy={ladder.refreshing} onClick={ladder.reload}>
        Measure again
      </Button>
      <RecordOrStatus loadState={ladder}>
        {({ name, feet }) => (
          <DetailList
            details={[
              ['Name', name],
              ['Length', `${feet} ft`],
            ]}
          />
        )}
      </RecordOrStatus>
    </>
  )
}

const vans = { 'Big van': { isWashed: false }, 'Small van': { isWashed: false } }
let endWashing = () => {}

function OptimisticChangeExample() {
  const [name, setName] = useState<keyof typeof vans>('Big van')
  const van = useLoad(['van', name], async () => vans[name])
  const saveVanWashedState = (isWashed: boolean) =>
    van.changeOptimistically({
      update: () => ({ isWashed }),
      save: async () => {
        await new Promise<void>((done) => (endWashing = done))
        vans[name] = { isWashed }
      },
    })
  return (
    <>
      <SelectField
        label="Van"
        options={['Big van', 'Small van'] as const}
        value={name}
        onChange={setName}
      />
      <RecordOrStatus loadState={van}>
        {({ isWashed }) => (
          <CheckboxField
            label={`${name} is washed`}
            value={isWashed}
            onChange={saveVanWashedState}
          />
        )}
      </RecordOrStatus>
      <Button onClick={() => endWashing()}>Finish saving</Button>
    </>
  )
}

interface LadderFormProps {
  ladder: Ladder
  onSaved: () => Promise<unknown>
  onClose: () => void
}

function LadderForm({ ladder, onSaved, onClose }: LadderFormProps) {
  const form = useForm(
    ladder,
    async (values) => {
      const saved = await saveLadder(values)
      await onSaved()
      return saved
    },
    { onSaved: onClose },
  )
  return (
    <EditForm form={form} label={ladder.name || 'New ladder'} onCancel={onClose}>
      <TextField label="Name" required autoFocus {...form.field('name')} />
      <TextField label="Feet" required {...form.field('feet')} />
      <TextAreaField className="qv-field-wide" label="Note" {...form.field('note')} />
    </EditForm>
  )
}

/** Demonstrates a form for a record that colleagues can change as well. */
function FormUpdatedByColleagueExample() {
  const [ladder, setLadder] = useState({ height: '24 ft' })
  const form = useForm(ladder, (values) => {
    setLadder(values)
    return values
  })
  return (
    <form onSubmit={form.submit}>
      <TextField label="Height" {...form.field('height')} />
      <Button onClick={() => setLadder({ height: '28 ft' })}>A colleague measures it</Button>
    </form>
  )
}

let trailer = { place: 'Yard', driver: 'Tom' }
let deliverRequest = () => {}
let deliverResponse = () => {}

/**
 * Simulates a slow save, during which a colleague changes the record: either before the request
 * arrives, or before the response does.
 */
function ConcurrentEditExample() {
  const [shown, setShown] = useState(trailer)
  const form = useForm(shown, async (values, changed) => {
    await new Promise<void>((done) => (deliverRequest = done))
    trailer = { ...trailer, ...changed }
    await new Promise<void>((done) => (deliverResponse = done))
    return values
  })
  const simulateChangeByOthers = () => {
    trailer = { ...trailer, driver: 'Leila' }
    setShown(trailer)
  }
  return (
    <form onSubmit={form.submit}>
      <TextField label="Place" {...form.field('place')} />
      <TextField label="Driver" {...form.field('driver')} />
      <Toolbar>
        <Button type="submit" busy={form.saving} disabled={!form.dirty}>
          Save trailer
        </Button>
        <Button onClick={() => deliverRequest()}>The save arrives</Button>
        <Button onClick={simulateChangeByOthers}>A colleague changes the driver</Button>
        <Button onClick={() => deliverResponse()}>The answer arrives</Button>
      </Toolbar>
    </form>
  )
}

function SessionDraftExample() {
  const letter = useSessionDraft('qv_gallery_letter', '', (found) => typeof found === 'string')
  const unsaved = useUnsavedWorkTracker(letter.value, { question: 'Discard this letter?' })
  return (
    <>
      {letter.recovered && <Notice>Your unsaved letter is back.</Notice>}
      {!letter.stored && (
        <Notice tone="warning">Your browser is full: the letter goes with this page.</Notice>
      )}
      <TextField label="Letter" value={letter.value} onChange={letter.change} />
      <Button onClick={() => unsaved.confirmDiscard(letter.clear)}>Start again</Button>
    </>
  )
}

function ClockExample() {
  const [startedAt, setStartedAt] = useState<number | null>(null)
  const elapsed = useClock(startedAt === null ? null : 1000, (now) =>
    startedAt === null ? 'Not started' : formatElapsed((now - startedAt) / 1000),
  )
  return (
    <Toolbar>
      <Button onClick={() => setStartedAt(startedAt === null ? Date.now() : null)}>
        {startedAt === null ? 'Start work' : 'Stop work'}
      </Button>
      <output aria-label="Time worked">{elapsed}</output>
    </Toolbar>
  )
}

function AssistantNameExample() {
  const persona = useSession(personaName)
  const renameAssistant = (name: string) => changeSession({ personaProfile: { name } })
  return (
    <SelectField
      label="Name of the assistant"
      options={['Quorvin', 'Juno', 'Ada']}
      value={persona}
      onChange={renameAssistant}
    />
  )
}

function PollExample() {
  const [count, setCount] = useState(0)
  usePoll(() => setCount(count + 1), { everyMs: 1000, enabled: count < 60 })
  return <p>Asked {count} times</p>
}

export default {
  title: 'Loading and acting',
  examples: {
    'A list in pages, with a search': PagedListExample,
    'A list that goes on by itself': CursorPaginationExample,
    'A long list that is all here': InfiniteListExample,
    'Records that are added, edited and deleted': RecordListExample,
    'One record': RecordLoadingExample,
    'A change that shows while it is saved': OptimisticChangeExample,
    'A form about a record that others change': FormUpdatedByColleagueExample,
    'A form whose save crosses a colleague’s': ConcurrentEditExample,
    'A draft that survives a reload': SessionDraftExample,
    'A sign-in somewhere else': ProviderSignInExample,
    'Time that runs on': ClockExample,
    'What the session says': AssistantNameExample,
    'Asking again and again': PollExample,
  },
} satisfies GalleryEntry
