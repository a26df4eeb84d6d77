import { useLayoutEffect, useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useStableCallback, type Action } from '../../../kit/data/index.ts'
import { EditForm, HintText, NumberField, TextField, useIsPhone } from '../../../kit/ui/index.ts'
import type { TimeWorker } from '../time.ts'
import { WorkerOrProjectPicker } from '../WorkerOrProjectPicker.tsx'
import { useTimeEntryForm, type TimeEntryFormOptions } from './useTimeEntryForm.ts'
import { WorkerMergeSuggestions } from './WorkerMergeSuggestions.tsx'

interface EntryFormProps extends TimeEntryFormOptions {
  singleUser: boolean
  workers: readonly TimeWorker[]
  workerChoices: readonly string[]
  projectChoices: readonly string[]
  action: Action
  /**
   * Called after the entered worker name was merged into an existing worker, which also changes
   * past time entries.
   */
  onMerged: () => Promise<unknown>
}

export function TimeEntryForm(props: EntryFormProps) {
  const { entry, singleUser, workerChoices, action, onClose } = props
  const isPhone = useIsPhone()
  const form = useTimeEntryForm(props)
  const { worker, project, hours, date, description } = form.values
  /** The name that the user has typed for a new worker. */
  const [typedName, setTypedName] = useState('')
  /**
   * Does nothing if the user has selected another worker in the meantime, for example while the
   * typed name was being merged into the existing worker.
   */
  const replaceNameWithExistingWorker = useStableCallback(
    (name: string, existingWorker: string) => {
      if (worker.trim() === name) form.change({ worker: existingWorker })
    },
  )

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
            onUse={(existingWorker) => replaceNameWithExistingWorker(typedName, existingWorker)}
            onKeep={() => setTypedName('')}
          />
        )}
      </EditForm>
    </div>
  )
}
