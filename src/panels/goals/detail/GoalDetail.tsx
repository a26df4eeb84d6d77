/*
 * Lays out an opened goal: errors, the question before deletion, the summary, the working
 * sections, the history and a toolbar. The sections receive the same `openedGoal`, so they share
 * its action runner and its record of unsaved forms, and this component uses both to decide what
 * can be clicked. Whether the deletion question is open is kept by the parent. A deleted goal
 * loses its working sections but keeps its summary and history.
 */
import { Button, ErrorNotices, IconButton, Section, Toolbar } from '../../../kit/ui/index.ts'
import { CalendarDestinationPicker } from '../../calendar/index.ts'
import { GoalCheckInSettings } from '../check-ins/GoalCheckInSettings.tsx'
import { GoalConnections } from '../connections/GoalConnections.tsx'
import { countCompletedSteps } from '../progress/summary.ts'
import type { OpenGoal } from '../useOpenedGoal.ts'
import { GoalProgressUpdateForm } from './GoalProgressUpdateForm.tsx'
import { GoalSteps } from './GoalSteps.tsx'
import { GoalSummary } from './GoalSummary.tsx'
import { GoalUpdates } from './GoalUpdates.tsx'

/**
 * The parent holds the state of the deletion question, so this component reports changes and waits
 * for the new value.
 */
interface GoalDetailProps {
  openedGoal: OpenGoal
  /**
   * Handed on to the summary, which receives it together with the goal.
   */
  onEdit: () => void
  /**
   * Has no effect once the goal is deleted, so the question can't appear for it even if this is
   * still true.
   */
  isDeleteConfirmationOpen: boolean
  /**
   * Called with true by the delete icon, and with false by "Cancel" and by the callback given to
   * the delete action.
   */
  onDeleteConfirmationToggle: (isOpen: boolean) => void
}

/** An opened goal with its progress and everything that supports it. */
export function GoalDetail({
  openedGoal,
  onEdit,
  isDeleteConfirmationOpen,
  onDeleteConfirmationToggle,
}: GoalDetailProps) {
  // `busy` covers whichever action is running, while `isBusy('delete')` singles out the deletion.
  // The latter makes the working sections inert, and puts the busy state on the button that
  // confirms the deletion.
  const { goal, action, unsavedForms } = openedGoal
  // The steps give the section its count: with two of five completed, the title reads "Steps
  // (2/5)".
  const { title, steps, status } = goal
  // A deleted goal can still be opened here. The undo button then reads "Restore goal" and appears
  // if the goal can be undone, while asking the assistant and deleting are no longer offered.
  const isDeleted = status === 'deleted'
  // Applies to scheduling, undoing, asking and opening the deletion question, so none of them
  // starts while input is unsaved. Undoing also waits for forms that are being saved. The buttons
  // inside the deletion question check `action.busy` alone, so input typed after the question was
  // opened doesn't block them.
  const disabled = action.busy || unsavedForms.hasUnsavedInput
  return (
    <article className="qv-goal-detail">
      <ErrorNotices actionRunner={action} />
      {isDeleteConfirmationOpen && !isDeleted && (
        <div className="qv-goal-question qv-shape-container" role="group" aria-label="Delete goal">
          <p>Delete “{title}”? Linked work will stay in its original tools.</p>
          <Toolbar>
            <Button
              size="small"
              autoFocus
              disabled={action.busy}
              onClick={() => onDeleteConfirmationToggle(false)}
            >
              Cancel
            </Button>
            <Button
              size="small"
              tone="danger"
              busy={action.isBusy('delete')}
              disabled={action.busy}
              onClick={() =>
                openedGoal.runAction('delete', {}, () => onDeleteConfirmationToggle(false))
              }
            >
              Delete goal
            </Button>
          </Toolbar>
        </div>
      )}
      <GoalSummary openedGoal={openedGoal} onEdit={onEdit} />
      {!isDeleted && (
        // Disabled while the goal is being deleted, because new input would be lost.
        <div className="qv-goal-work" inert={action.isBusy('delete')}>
          <Section title="Check in" icon="chart" initiallyOpen hidesTitleFromAssistant>
            <GoalProgressUpdateForm openedGoal={openedGoal} />
          </Section>
          <Section
            title={`Steps (${countCompletedSteps(goal)}/${steps.length})`}
            icon="check"
            hidesTitleFromAssistant
          >
            <GoalSteps openedGoal={openedGoal} />
          </Section>
          <CalendarDestinationPicker
            kind="goal"
            id={String(goal.id)}
            name={title}
            disabled={disabled}
            onSchedule={openedGoal.ask}
          />
          <Section
            title="Connections"
            icon="link"
            count={goal.outputs.length}
            hidesTitleFromAssistant
          >
            <GoalConnections openedGoal={openedGoal} />
          </Section>
          <Section title="Check-ins &amp; support" icon="bell" hidesTitleFromAssistant>
            <GoalCheckInSettings openedGoal={openedGoal} />
          </Section>
        </div>
      )}
      <Section title="Update history" icon="clock" hidesTitleFromAssistant mountOnOpen>
        <GoalUpdates openedGoal={openedGoal} />
      </Section>
      <Toolbar>
        {goal.can_undo && (
          <Button
            size="small"
            disabled={disabled || unsavedForms.isSaving}
            onClick={() => openedGoal.runAction('undo')}
          >
            {isDeleted ? 'Restore goal' : 'Undo last change'}
          </Button>
        )}
        {!isDeleted && (
          <>
            <Button
              size="small"
              icon="chat"
              disabled={disabled}
              onClick={() =>
                openedGoal.ask(
                  `Help me decide the next useful step toward my goal "${title}". Use tools available to my account.`,
                )
              }
            >
              Ask Quorvin
            </Button>
            <IconButton
              icon="delete"
              label="Delete goal"
              disabled={disabled}
              onClick={() => onDeleteConfirmationToggle(true)}
            />
          </>
        )}
      </Toolbar>
    </article>
  )
}
