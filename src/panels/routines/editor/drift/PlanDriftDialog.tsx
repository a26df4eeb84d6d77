import { useRef, type ReactNode } from 'react'
import { UiIcon } from '../../../../kit/icons/index.ts'
import { useActionRunner, useLoad } from '../../../../kit/data/index.ts'
import {
  Button,
  DialogFooter,
  HeaderNote,
  HintText,
  ModalDialog,
  Notice,
  ActionError,
  NewTabLink,
  Section,
  Skeleton,
  useAnnounceStateChange,
} from '../../../../kit/ui/index.ts'
import { path } from '../../../../lib/urls.ts'
import type { RoutineStep } from '../form.ts'
import {
  applyPlanDrift,
  loadDriftPlan,
  groupChangesOfDriftPlan,
  type DriftPlan,
} from './driftPlan.ts'

interface PlanDriftDialogProps {
  routineId: number
  /** The new description of the routine's task. */
  description: string
  steps: readonly RoutineStep[]
  personaName: string
  /**
   * Called after the suggested changes to the steps were applied. Reloads the steps if `hasChanges`
   * is true, and then saves the routine.
   */
  onApplied: (hasChanges: boolean) => Promise<unknown>
  onClose: () => void
}

/**
 * Dialog that appears before saving if the user has changed the routine's task. It shows which
 * steps still fit the new task, and the user confirms the suggested changes.
 */
export function PlanDriftDialog(props: PlanDriftDialogProps) {
  const { routineId, description, steps, personaName, onApplied, onClose } = props
  const action = useActionRunner()
  const load = useLoad(['plan drift', routineId, description], () =>
    loadDriftPlan(routineId, description, steps),
  )
  // Don't show the cached suggestions from an earlier review of the same task description.
  const driftPlan = load.refreshing ? undefined : load.data
  const hasChanges = driftPlan !== undefined && groupChangesOfDriftPlan(driftPlan).hasChanges
  const areStepsUpToDate = driftPlan !== undefined && !hasChanges
  const announcement = areStepsUpToDate
    ? 'Nothing needs to change.'
    : 'The changes are ready to review.'
  useAnnounceStateChange(driftPlan !== undefined, driftPlan && announcement)
  const isApplied = useRef(false)
  const applyAndSave = () =>
    action.run('apply', async () => {
      // Apply the suggested changes only once. If `onApplied` fails and the user clicks again, the
      // new steps must not be added twice.
      if (driftPlan && hasChanges && !isApplied.current)
        await applyPlanDrift(routineId, driftPlan, description)
      isApplied.current = true
      await onApplied(hasChanges)
    })
  return (
    <ModalDialog
      title="Review changes"
      icon="refresh"
      toolGroup="automation"
      busy={action.busy}
      note={
        <HeaderNote>
          You changed the task description. {personaName} evaluated what stays and what needs to
          change.
        </HeaderNote>
      }
      onClose={onClose}
    >
      {!driftPlan && !load.error && (
        <>
          <p role="status">Evaluating against the new task…</p>
          <Skeleton count={3} />
        </>
      )}
      {load.error && (
        <Notice tone="error" onRetry={() => void load.reload()} retrying={load.refreshing}>
          <strong>Could not evaluate changes</strong>
          <p>{load.error}</p>
        </Notice>
      )}
      {areStepsUpToDate && (
        <>
          <strong>Nothing needs to change</strong>
          <p>
            The existing subroutines still cover your updated task. Saving will just update the
            description on the parent.
          </p>
        </>
      )}
      {driftPlan && hasChanges && <DriftPlanChanges plan={driftPlan} />}
      {action.error && (
        <ActionError>
          <strong>Could not apply</strong>
          <p>{action.error}</p>
        </ActionError>
      )}
      <DialogFooter>
        <Button disabled={action.busy} onClick={onClose}>
          Cancel
        </Button>
        {areStepsUpToDate && (
          <Button tone="primary" busy={action.busy} onClick={() => void applyAndSave()}>
            Save Changes
          </Button>
        )}
        {/* If the steps are up to date, this button stays visible, but is disabled. */}
        <Button
          tone={areStepsUpToDate ? 'secondary' : 'primary'}
          busy={action.busy && !areStepsUpToDate}
          disabled={!hasChanges}
          onClick={() => void applyAndSave()}
        >
          {areStepsUpToDate ? 'Nothing to apply' : action.busy ? 'Applying…' : 'Apply changes'}
        </Button>
      </DialogFooter>
    </ModalDialog>
  )
}

function DriftPlanChanges({ plan }: { plan: DriftPlan }) {
  const { kept, dropped, added, prompts } = groupChangesOfDriftPlan(plan)
  return (
    <div className="qv-routine-changes">
      <ChangeGroup title={`Keep (${kept.length})`} isShown={kept.length > 0}>
        {kept.map(({ id, name, task_key, reason }) => (
          <li key={id}>
            <UiIcon name="check" className="qv-text-icon" /> {name || task_key}{' '}
            <small>{reason}</small>
          </li>
        ))}
      </ChangeGroup>
      <ChangeGroup
        title={`Unlink from this routine (${dropped.length})`}
        isShown={dropped.length > 0}
        note="These subroutines no longer fit the new task. They will be removed from this routine but kept in your routines list so you can reuse or archive them later."
      >
        {dropped.map(({ id, name, task_key, reason }) => (
          <li key={id} className="qv-routine-warning">
            <UiIcon name="warning" className="qv-text-icon" /> {name || task_key}{' '}
            <small>{reason}</small>{' '}
            <NewTabLink href={path`/admin/subagents/${id}/edit`}>View routine</NewTabLink>
          </li>
        ))}
      </ChangeGroup>
      <ChangeGroup title={`New subroutines to add (${added.length})`} isShown={added.length > 0}>
        {added.map(({ name, task_key, description, suggested_tools }, at) => (
          <li key={task_key || at}>
            <UiIcon name="add" className="qv-text-icon" /> {name || task_key}{' '}
            <small>{description}</small>
            {suggested_tools.length > 0 && <small> Tools: {suggested_tools.join(', ')}</small>}
          </li>
        ))}
      </ChangeGroup>
      <ChangeGroup title="Parent prompt updates" isShown={prompts.length > 0}>
        {prompts.map(({ title, text }) => (
          <li key={title}>
            <strong>{title}</strong>
            <p className="qv-routine-prompt-text">{text}</p>
          </li>
        ))}
      </ChangeGroup>
    </div>
  )
}

interface ChangeGroupProps {
  title: string
  note?: string
  isShown: boolean
  children: ReactNode
}

const ChangeGroup = ({ title, note, isShown, children }: ChangeGroupProps) =>
  isShown && (
    <Section title={title} collapsible="never" hidesTitleFromAssistant>
      {note && <HintText>{note}</HintText>}
      <ul className="qv-routine-plan">{children}</ul>
    </Section>
  )
