import { useLayoutEffect, useRef, useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { patchLatestRecord, useForm, useLoad, type Action } from '../../../kit/data/index.ts'
import {
  Button,
  confirmAction,
  EditForm,
  HintText,
  Notice,
  NumberField,
  TextField,
  useIsPhone,
} from '../../../kit/ui/index.ts'
import { WorkerOrProjectPicker } from '../WorkerOrProjectPicker.tsx'
import {
  loadWorkerMergeSuggestions,
  mergeWorkers,
  addTimeEntry,
  changeTimeEntry,
  loadLatestTimeEntryDraft,
  type SavedEntry,
} from '../requests.ts'
import { toTimeEntryDraft, getNewTimeEntryDraft, type TimeEntry, type TimeWorker } from '../time.ts'

interface EntryFormProps {
  /** Null for a new entry. */
  entry: TimeEntry | null
  singleUser: boolean
  /** Name of the only user. Empty if the account has several. */
  defaultWorker: string
  workers: readonly TimeWorker[]
  workerChoices: readonly string[]
  projectChoices: readonly string[]
  action: Action
  /** Called with the date of a saved entry, so that it can be displayed. */
  onEntrySaved: (day: string) => Promise<void>
  /**
   * Called after the entered worker name was merged into an existing worker, which also changes
   * past time entries.
   */
  onMerged: () => Promise<unknown>
  onClose: () => void
}

export function TimeEntryForm(props: EntryFormProps) {
  const { entry, singleUser, defaultWorker, workerChoices, action, onClose } = props
  const isPhone = useIsPhone()
  const [draftAtOpening] = useState(() =>
    entry ? toTimeEntryDraft(entry) : getNewTimeEntryDraft(),
  )
  // The name of the only user can load after the form has opened, so it isn't part of the state.
  const initialValues = entry ? draftAtOpening : { ...draftAtOpening, worker: defaultWorker }
  /** Used to find the latest version of the entry before it's changed. Null for a new entry. */
  const [lastSavedEntry, setLastSavedEntry] = useState<SavedEntry | null>(
    entry && { id: entry.id, draft: draftAtOpening },
  )

  const form = useForm(
    initialValues,
    async (values, changed) => {
      if (lastSavedEntry) {
        await patchLatestRecord(
          () => loadLatestTimeEntryDraft(lastSavedEntry),
          changed,
          (draft) => changeTimeEntry(lastSavedEntry.id, draft),
        )
        setLastSavedEntry({ ...lastSavedEntry, draft: values })
      } else await addTimeEntry(values)
      await props.onEntrySaved(values.date)
      return entry ? values : initialValues
    },
    { createsRecord: !entry, onSaved: onClose, today: !entry && 'date' },
  )
  const { worker, project, hours, date, description } = form.values
  const [typedName, setTypedName] = useState('')
  const currentWorker = useRef(worker)
  useLayoutEffect(() => {
    currentWorker.current = worker.trim()
  })

  usePanelAdapter({ dirty: true, draft: { hours, description, date } })

  const [container, setContainer] = useState<HTMLDivElement | null>(null)
  useLayoutEffect(() => {
    if (isPhone) container?.scrollIntoView({ block: 'start' })
  }, [container, isPhone])

  const hint = entry
    ? 'Update the details for this time entry.'
    : singleUser
      ? 'Record your hours against a project.'
      : 'Record hours for any worker and project. Pick from the dropdown or choose "+ New..." to type a custom name.'
  const phoneHint = singleUser
    ? 'Choose a project, then enter hours.'
    : 'Choose a worker and project, then enter hours.'

  return (
    <div ref={setContainer}>
      <EditForm
        form={form}
        label={entry ? 'Edit Entry' : 'Log Hours'}
        saveLabel={form.saving ? 'Saving...' : entry ? 'Update' : 'Save'}
        canSave={Boolean(worker.trim() && project.trim() && hours !== null) && !action.busy}
        onCancel={onClose}
      >
        <div className="qv-field-wide">
          <h3>{entry ? 'Edit Entry' : 'Log Hours'}</h3>
          <HintText>{isPhone ? phoneHint : hint}</HintText>
        </div>
        {singleUser ? (
          <TextField label="Worker" readOnly value={worker || 'Your account'} onChange={() => {}} />
        ) : (
          <WorkerOrProjectPicker
            label="Worker"
            required
            autoFocus
            {...form.field('worker')}
            assistantFieldName="formWorker"
            choices={workerChoices}
            emptyLabel="Select worker..."
            addLabel="+ New worker..."
            placeholder="Worker name..."
            onNameEntered={setTypedName}
          />
        )}
        <WorkerOrProjectPicker
          label="Project"
          required
          autoFocus={singleUser}
          {...form.field('project')}
          assistantFieldName="formProject"
          choices={props.projectChoices}
          emptyLabel="Select project..."
          addLabel="+ New project or task..."
          placeholder="Project or task name..."
        />
        <NumberField
          label="Hours"
          required
          placeholder="Hours (e.g. 2.5)"
          step="any"
          min={0.01}
          max={24}
          {...form.field('hours')}
          error={form.errors.hours}
          assistantFieldName="formHours"
        />
        <TextField
          label="Work date"
          type="date"
          required
          {...form.field('date')}
          assistantFieldName="formDate"
        />
        <TextField
          className="qv-field-wide"
          label="Description (optional)"
          placeholder="What was worked on? (optional)"
          {...form.field('description')}
          assistantFieldName="formDesc"
        />
        {!singleUser && typedName !== '' && typedName === worker.trim() && (
          <WorkerMergeSuggestions
            name={typedName}
            workers={props.workers}
            action={action}
            onMerged={props.onMerged}
            // Only select the merged name if the user hasn't selected another worker in the
            // meantime.
            onUse={(name) => {
              if (currentWorker.current === typedName) form.change({ worker: name })
            }}
            onKeep={() => setTypedName('')}
          />
        )}
      </EditForm>
    </div>
  )
}

interface MergeSuggestionsProps extends Pick<EntryFormProps, 'workers' | 'action' | 'onMerged'> {
  name: string
  onUse: (name: string) => void
  onKeep: () => void
}

/**
 * Suggests existing workers that a newly entered name may refer to. Disappears when the name
 * changes.
 */
function WorkerMergeSuggestions(props: MergeSuggestionsProps) {
  const { name, workers, action, onMerged, onUse, onKeep } = props
  const isExistingWorker = workers.some(
    ({ display_name }) => display_name.toLowerCase() === name.toLowerCase(),
  )
  const similarWorkers = useLoad(
    ['worker like', name],
    (signal) => loadWorkerMergeSuggestions(name, signal),
    {
      enabled: name.length >= 2 && !isExistingWorker,
    },
  )
  const suggestions = isExistingWorker ? [] : (similarWorkers.data ?? [])
  if (suggestions.length === 0) return null

  const confirmAndMergeWorkers = (targetWorker: (typeof suggestions)[number]) => {
    const question = `Merge "${name}" into "${targetWorker.display_name}"? All past time entries will be re-pointed.`
    if (!confirmAction(question)) return
    void action.run('merge', async () => {
      await mergeWorkers(name, targetWorker.id)
      onUse(targetWorker.display_name)
      await onMerged()
    })
  }
  return (
    <Notice tone="warning" className="qv-field-wide">
      <strong>Did you mean an existing worker?</strong>
      <ul className="qv-time-suggestions">
        {suggestions.map((worker) => (
          <li key={worker.id}>
            <Button
              size="small"
              title="Use this worker name instead"
              onClick={() => onUse(worker.display_name)}
            >
              Use "{worker.display_name}"
            </Button>
            <Button
              size="small"
              tone="quiet"
              title={`Merge all entries from "${name}" into "${worker.display_name}"`}
              busy={action.isBusy('merge')}
              onClick={() => confirmAndMergeWorkers(worker)}
            >
              Merge
            </Button>
          </li>
        ))}
      </ul>
      <Button size="small" tone="quiet" onClick={onKeep}>
        Keep as new
      </Button>
    </Notice>
  )
}
