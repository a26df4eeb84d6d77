import type { OwnHost } from '../../../kit/panels/index.ts'
import { GoalEditor } from '../editor/GoalEditor.tsx'
import type { Goal } from '../records.ts'
import type { Goals } from '../useGoalsAndOpenedGoal.ts'
import type { GoalScreen } from '../useGoalScreen.ts'
import { useOpenedGoal } from '../useOpenedGoal.ts'
import { GoalDetail } from './GoalDetail.tsx'

interface OpenedGoalViewProps {
  goal: Goal
  goals: Goals
  host: OwnHost<'goals'>
  toast: (text: string) => void
  screen: GoalScreen | null
  openScreen: (screen: GoalScreen) => void
  closeScreen: () => void
}

/** An opened goal, or the form for editing it. */
export function OpenedGoalView(props: OpenedGoalViewProps) {
  const { goal, goals, host, toast, screen, openScreen, closeScreen } = props
  const openedGoal = useOpenedGoal(goal, goals, host, toast)
  if (screen?.at === 'edit')
    return (
      <GoalEditor
        goal={goal}
        onSave={(fields) => openedGoal.sendAction('update', fields)}
        onSaved={closeScreen}
        onClose={closeScreen}
      />
    )
  return (
    <GoalDetail
      openedGoal={openedGoal}
      onEdit={() => openScreen({ at: 'edit' })}
      isDeleteConfirmationOpen={screen?.at === 'delete'}
      onDeleteConfirmationToggle={(isOpen) =>
        isOpen ? openScreen({ at: 'delete' }) : closeScreen()
      }
    />
  )
}
