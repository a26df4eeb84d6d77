/*
 * Shows either the editor or the detail view of one goal, chosen by `view.name`, and translates
 * their callbacks into opening and closing subviews. The delete confirmation is such a subview
 * too, so whether it's open is read from `view`, not from local state.
 */
import type { OwnHost } from '../../../kit/panels/index.ts'
import { GoalEditor } from '../editor/GoalEditor.tsx'
import type { Goals } from '../useGoalsAndOpenedGoal.ts'
import type { GoalView, Subview } from '../useGoalsView.ts'
import { useOpenedGoal } from '../useOpenedGoal.ts'
import { GoalDetail } from './GoalDetail.tsx'

interface OpenedGoalViewProps {
  view: GoalView
  goals: Goals
  host: OwnHost<'goals'>
  toast: (text: string) => void
  openSubview: (subview: Subview) => void
  closeSubview: () => void
}

/** An opened goal, or the form for editing it. */
export function OpenedGoalView(props: OpenedGoalViewProps) {
  const { view, goals, host, toast, openSubview, closeSubview } = props
  // Called before the branch because hooks must run in the same order on each render. Both views
  // then use the same `openedGoal`.
  const openedGoal = useOpenedGoal(view.goal, goals, host, toast)
  if (view.name === 'edit')
    return (
      <GoalEditor
        goal={view.goal}
        onSave={(fields) => openedGoal.sendAction('update', fields)}
        onSaved={closeSubview}
        onClose={closeSubview}
      />
    )
  return (
    <GoalDetail
      openedGoal={openedGoal}
      onEdit={() => openSubview({ name: 'edit' })}
      isDeleteConfirmationOpen={view.isDeleteConfirmationOpen}
      onDeleteConfirmationToggle={(isOpen) =>
        isOpen ? openSubview({ name: 'delete confirmation' }) : closeSubview()
      }
    />
  )
}
