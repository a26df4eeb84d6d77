/*
 * Shows which work supports a goal, with a row for each entry of `openedGoal.goal.outputs`,
 * followed by the pickers and forms for adding more. The state from `useRelatedWorkCreation` is
 * created once at the top and shared, so a retry in one row also disables the actions of the
 * others. Linking existing work takes three steps: select a kind, load its records, then select a
 * record and send the `link` action.
 */
import { useState } from 'react'
import { useLoad } from '../../../kit/data/index.ts'
import {
  Button,
  ErrorNotices,
  HintText,
  List,
  Notice,
  ActionError,
  RecordActions,
  Row,
  Section,
  SelectField,
} from '../../../kit/ui/index.ts'
import { loadLinkableRecords } from '../goals.ts'
import { Heading } from '../parts.tsx'
import type { GoalOutput } from '../records.ts'
import type { OpenGoal } from '../useOpenedGoal.ts'
import { formatKeyAsWords } from '../format.ts'
import { RelatedWorkForm } from './RelatedWorkForm.tsx'
import { PlanLogPicker } from './PlanLogPicker.tsx'
import { AddGoalToolForm } from './AddGoalToolForm.tsx'
import { useRelatedWorkCreation, type RelatedWorkState } from './useRelatedWorkCreation.ts'

/**
 * Lists plans, tasks and other work that supports the goal, with forms to link existing work or
 * create more.
 */
export function GoalConnections({ openedGoal }: { openedGoal: OpenGoal }) {
  const creation = useRelatedWorkCreation(openedGoal)
  // The flags are separate for plans and daily tasks. The whole creation section is left out if
  // neither may be created.
  const { outputs, creation_available: canCreate } = openedGoal.goal
  return (
    <div className="qv-goal-form">
      <ActionError>{creation.failures}</ActionError>
      <Heading
        helpTitle="About linked work"
        help="Plans, Daily Tasks and Reminders link to existing records. Other available tools can be saved as context for Quorvin to use when you ask. Context links do not turn on automatic monitoring. Tool permissions still apply."
      >
        Work that supports this goal
      </Heading>
      {outputs.length === 0 ? (
        <HintText>Nothing is linked yet.</HintText>
      ) : (
        <List>
          {outputs.map((output) => (
            <LinkedWorkRow
              key={output.id}
              openedGoal={openedGoal}
              output={output}
              creation={creation}
            />
          ))}
        </List>
      )}
      <PlanLogPicker openedGoal={openedGoal} />
      <ExistingWorkPicker openedGoal={openedGoal} />
      <Section
        title="Tools &amp; Research References"
        className="qv-section-quiet"
        hidesTitleFromAssistant
      >
        <AddGoalToolForm openedGoal={openedGoal} />
      </Section>
      {(canCreate.plan || canCreate.daily_task) && (
        <Section title="Create related work" className="qv-section-quiet" hidesTitleFromAssistant>
          <RelatedWorkForm openedGoal={openedGoal} creation={creation} />
        </Section>
      )}
    </div>
  )
}

/**
 * `creation` comes from `GoalConnections` and is the same object for each row, which is how a row
 * knows that another one is retrying.
 */
interface LinkedWorkRowProps {
  openedGoal: OpenGoal
  output: GoalOutput
  creation: RelatedWorkState
}

/**
 * Shows one output with the actions that its state allows. Entries of the action list whose
 * condition fails become `false` or another falsy value instead of an action.
 */
function LinkedWorkRow({ openedGoal, output, creation }: LinkedWorkRowProps) {
  const { id, kind, status, available, resource_id, context, error_message } = output
  const { openPlan, action } = openedGoal
  // An output can have an empty title. The words made from its kind then also name it in the
  // action labels and in errors from unlinking.
  const title = output.title || formatKeyAsWords(kind)
  // Tool references get a fixed text whatever their relationship is. For other kinds, an empty
  // relationship becomes "Supporting work" in the note.
  const role = kind === 'capability' ? 'Reference for Quorvin' : output.relationship
  // Delivered work reads "Linked" or "Unavailable", depending on whether its record is available.
  // Before delivery, `available` is ignored and the status itself is shown, so a queued output
  // isn't presented as unavailable.
  const state =
    status === 'delivered' ? (available ? 'Linked' : 'Unavailable') : formatKeyAsWords(status)
  // No status allows both retrying and unlinking, because the remove action below requires
  // `delivered`.
  const canRetry = status === 'needs_attention' || status === 'queued'
  // Not used for the remove action, which is disabled only during a retry and uses `isBusy` with
  // the row's own key to show its progress.
  const isDisabled = action.busy || creation.isRetrying
  // `runAction` would show all rows as busy, and its error would name the goal instead of the work.
  const unlinkWorkFromGoal = () =>
    void action.run(`unlink ${id}`, title, () =>
      openedGoal.saveInBackground(() => openedGoal.sendAction('unlink', { output_id: id })),
    )
  return (
    <Row
      startContent="link"
      title={title}
      note={`${role || 'Supporting work'} · ${state}`}
      actions={
        <RecordActions
          name={title}
          actions={[
            kind === 'plan' &&
              available &&
              resource_id !== null && {
                icon: 'external',
                label: `Open ${title}`,
                disabled: isDisabled,
                // The null check above is needed for the type as well: it narrows `resource_id` to
                // what is passed here.
                onSelect: () => openPlan(resource_id),
              },
            canRetry && {
              icon: 'refresh',
              label: 'Retry this item',
              disabled: isDisabled,
              // The retry goes through the shared state, so `isRetrying` reaches all rows, and a
              // failure can be shown above the list.
              onSelect: () => creation.retryOutput(id),
            },
            status === 'delivered' && {
              icon: 'close',
              label: `Remove link to ${title}`,
              disabled: creation.isRetrying,
              busy: action.isBusy(`unlink ${id}`),
              hidesRow: true,
              onSelect: unlinkWorkFromGoal,
            },
          ]}
        />
      }
      below={
        (context || error_message) && (
          <>
            {context && <HintText>{context}</HintText>}
            {error_message && <Notice tone="error">{error_message}</Notice>}
          </>
        )
      }
    />
  )
}

/**
 * Grouped for display only. The selected value, such as `daily_task`, is used both to load the
 * records and as the `kind` of the link.
 */
const KINDS = [
  {
    label: 'Plans & Tasks — supporting work',
    options: [
      { value: 'plan', label: 'Plans' },
      { value: 'daily_task', label: 'Daily Tasks' },
    ],
  },
  { label: 'Reminders & Schedules', options: [{ value: 'reminder', label: 'Reminders' }] },
]

/**
 * Links a record that already exists. Nothing is loaded when the goal is opened, because the user
 * may never need these lists.
 */
function ExistingWorkPicker({ openedGoal }: { openedGoal: OpenGoal }) {
  // Starts with plans, so that "Find items" works before anything is selected.
  const [kind, setKind] = useState('plan')
  const [shouldLoad, setShouldLoad] = useState(false)
  // Holds the id of a record of the current kind, or an empty string for none. It must be cleared
  // whenever the kind changes, or the `link` action could combine the new kind with an id from the
  // old list.
  const [selectedId, setSelectedId] = useState('')
  const { busy } = openedGoal.action
  // The kind is part of the key, so each kind is a separate load, and selecting another one needs
  // no call to `reload`.
  const results = useLoad(
    ['goal choices', kind],
    (signal) => loadLinkableRecords(kind, undefined, signal),
    {
      enabled: shouldLoad,
    },
  )
  // Selecting a kind also turns loading on, so its records appear without a click on "Find items".
  const selectKind = (nextKind: string) => {
    setSelectedId('')
    setKind(nextKind)
    setShouldLoad(true)
  }
  // The first click enables the load, which then starts by itself. After that the flag no longer
  // changes, so a further click has to reload explicitly, for example to find a plan that was
  // added in the meantime.
  const findItems = () => {
    setSelectedId('')
    if (shouldLoad) void results.reload()
    else setShouldLoad(true)
  }
  // An empty result and a missing one are handled separately: "No matching records yet" needs
  // loaded data of length 0, so it doesn't appear before the first search. After a record is
  // linked, the callback clears the selection, which disables the link button again.
  return (
    <>
      <Heading>Plans, Tasks &amp; Reminders</Heading>
      <HintText>
        Link work that supports your goal, or a reminder that helps you stay on schedule.
      </HintText>
      <div className="qv-goal-line">
        <SelectField
          label="Link existing work"
          disabled={busy}
          options={KINDS}
          value={kind}
          onChange={selectKind}
        />
        <Button busy={results.refreshing} disabled={busy} onClick={findItems}>
          Find items
        </Button>
      </div>
      <ErrorNotices loadState={results} />
      {results.data?.length === 0 && <p role="status">No matching records yet.</p>}
      {results.data && results.data.length > 0 && (
        <div className="qv-goal-line">
          <SelectField
            label="Choose an item"
            disabled={busy}
            options={[
              { value: '', label: 'Choose a record' },
              ...results.data.map(({ id, title }) => ({ value: id, label: title })),
            ]}
            value={selectedId}
            onChange={setSelectedId}
          />
          <Button
            disabled={busy || !selectedId}
            onClick={() =>
              openedGoal.runAction('link', { kind, resource_id: selectedId }, () =>
                setSelectedId(''),
              )
            }
          >
            Link item
          </Button>
        </div>
      )}
    </>
  )
}
