/*
 * Lists the work linked to a goal and offers ways to link or create more. `Connections` calls
 * `useRelatedWork` once and passes the result to the rows and to the creation form, so they share
 * its busy state, and its failures appear once at the top. Rows come from `open.goal.outputs`, and
 * changes are sent through `open`. `LinkWork` keeps its own selection and loads records only after
 * the user asks for them.
 */
import { useState } from 'react'
import { useLoad } from '../../../kit/data/index.ts'
import {
  Button,
  Failures,
  Hint,
  List,
  Notice,
  Refusal,
  RecordActions,
  Row,
  Section,
  SelectField,
} from '../../../kit/ui/index.ts'
import { loadChoices } from '../goals.ts'
import { Heading } from '../parts.tsx'
import type { GoalOutput } from '../records.ts'
import type { OpenGoal } from '../useOpenGoal.ts'
import { inWords } from '../words.ts'
import { RelatedWork } from './RelatedWork.tsx'
import { SourcePicker } from './SourcePicker.tsx'
import { ToolReferences } from './ToolReferences.tsx'
import { useRelatedWork, type RelatedRun } from './useRelatedWork.ts'

/** Work in other tools that supports the goal. */
export function Connections({ open }: { open: OpenGoal }) {
  const related = useRelatedWork(open)
  // Creation is allowed per kind, so the section for it appears if at least one of the two kinds
  // is allowed.
  const { outputs, creation_available: creates } = open.goal
  return (
    <div className="qv-goal-form">
      <Refusal>{related.failures}</Refusal>
      <Heading
        about="About linked work"
        help="Plans, Daily Tasks and Reminders link to existing records. Other available tools can be saved as context for Quorvin to use when you ask. Context links do not turn on automatic monitoring. Tool permissions still apply."
      >
        Work that supports this goal
      </Heading>
      {outputs.length === 0 ? (
        <Hint>Nothing is linked yet.</Hint>
      ) : (
        <List>
          {outputs.map((output) => (
            <OutputRow key={output.id} open={open} output={output} related={related} />
          ))}
        </List>
      )}
      <SourcePicker open={open} />
      <LinkWork open={open} />
      <Section title="Tools &amp; Research References" className="qv-section-quiet" named={false}>
        <ToolReferences open={open} />
      </Section>
      {(creates.plan || creates.daily_task) && (
        <Section title="Create related work" className="qv-section-quiet" named={false}>
          <RelatedWork open={open} related={related} />
        </Section>
      )}
    </div>
  )
}

/**
 * `related` is the parent's shared object. Calling the hook in each row instead would give each
 * row its own state.
 */
interface OutputRowProps {
  open: OpenGoal
  output: GoalOutput
  related: RelatedRun
}

/**
 * The status decides which actions a row offers. A queued output can be retried, a delivered one
 * can be unlinked, and a plan can be opened if it is available and has a resource id.
 */
function OutputRow({ open, output, related }: OutputRowProps) {
  const { id, kind, status, available, resource_id, context, error_message } = output
  const { openPlan, action } = open
  const title = output.title || inWords(kind)
  const role = kind === 'capability' ? 'Reference for Quorvin' : output.relationship
  // `available` matters only after delivery: a delivered output whose record is not available
  // reads "Unavailable", while a queued one shows its status in words.
  const state = status === 'delivered' ? (available ? 'Linked' : 'Unavailable') : inWords(status)
  // Means that the output isn't finished and can be retried. It has nothing to do with the `open`
  // prop.
  const isOpen = status === 'needs_attention' || status === 'queued'
  // Blocks opening and retrying during any action. Removing a link is blocked just by
  // `related.busy` and shows its own progress instead.
  const isOff = action.busy || related.busy
  // The key must equal the one passed to `isBusy` below, or the row won't show that it is being
  // unlinked. Output 12 uses `unlink 12`, so other rows don't look busy.
  const unlink = () =>
    void action.run(`unlink ${id}`, title, () =>
      open.savePress(() => open.act('unlink', { output_id: id })),
    )
  return (
    <Row
      lead="link"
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
                disabled: isOff,
                onSelect: () => openPlan(resource_id),
              },
            isOpen && {
              icon: 'refresh',
              label: 'Retry this item',
              disabled: isOff,
              // Takes the id of the output, not `resource_id`, which can be null.
              onSelect: () => related.retry(id),
            },
            status === 'delivered' && {
              icon: 'close',
              label: `Remove link to ${title}`,
              disabled: related.busy,
              busy: action.isBusy(`unlink ${id}`),
              leaves: true,
              onSelect: unlink,
            },
          ]}
        />
      }
      below={
        (context || error_message) && (
          <>
            {context && <Hint>{context}</Hint>}
            {error_message && <Notice tone="error">{error_message}</Notice>}
          </>
        )
      }
    />
  )
}

/**
 * The values are passed unchanged to `loadChoices` and to the `link` action, so changing one
 * changes what is requested and sent.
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

function LinkWork({ open }: { open: OpenGoal }) {
  const [kind, setKind] = useState('plan')
  // Stays true once set. From then on, selecting another kind loads its records without a click on
  // the button.
  const [isAsked, setAsked] = useState(false)
  // The empty string means that nothing is chosen. It matches the placeholder option and keeps the
  // link button disabled.
  const [chosen, setChosen] = useState('')
  const { busy } = open.action
  const found = useLoad(['goal choices', kind], (signal) => loadChoices(kind, undefined, signal), {
    when: isAsked,
  })
  // Handles both the select field and the button. The first call just enables the load. Later, the
  // button passes the current kind, so the load's key stays the same and needs an explicit reload,
  // while another kind changes the key. The choice is cleared first, because its id belongs to the
  // records shown before.
  const find = (wanted: string) => {
    setChosen('')
    setKind(wanted)
    if (isAsked && wanted === kind) void found.reload()
    setAsked(true)
  }
  return (
    <>
      <Heading>Plans, Tasks &amp; Reminders</Heading>
      <Hint>Link work that supports your goal, or a reminder that helps you stay on schedule.</Hint>
      <div className="qv-goal-line">
        <SelectField
          label="Link existing work"
          disabled={busy}
          options={KINDS}
          value={kind}
          onChange={find}
        />
        <Button busy={found.refreshing} disabled={busy} onClick={() => find(kind)}>
          Find items
        </Button>
      </div>
      <Failures load={found} />
      {found.data?.length === 0 && <p role="status">No matching records yet.</p>}
      {found.data && found.data.length > 0 && (
        <div className="qv-goal-line">
          <SelectField
            label="Choose an item"
            disabled={busy}
            options={[
              { value: '', label: 'Choose a record' },
              ...found.data.map(({ id, title }) => ({ value: id, label: title })),
            ]}
            value={chosen}
            onChange={setChosen}
          />
          <Button
            disabled={busy || !chosen}
            onClick={() =>
              open.runAction('link', { kind, resource_id: chosen }, () => setChosen(''))
            }
          >
            Link item
          </Button>
        </div>
      )}
    </>
  )
}
