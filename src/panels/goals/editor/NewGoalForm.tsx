/*
 * Wraps the goal editor for creating a goal: saving calls `goals.createGoal`, and once the editor
 * reports the save, `onCreated` gets the new goal's ID.
 */
import { useRef } from 'react'
import { useToast } from '../../../kit/ui/index.ts'
import type { Goal } from '../records.ts'
import type { Goals } from '../useGoalsAndOpenedGoal.ts'
import type { GoalDraft } from './draft.ts'
import { GoalEditor } from './GoalEditor.tsx'

interface NewGoalFormProps {
  goals: Goals
  onCreated: (id: number) => void
  onClose: () => void
}

export function NewGoalForm({ goals, onCreated, onClose }: NewGoalFormProps) {
  // Only screen readers announce the service's message. Everyone else sees that the new goal opens.
  const announce = useToast('screen-reader')
  // Passed to `createGoal` again if the form is saved once more, so that call knows which goal
  // exists already. A ref makes it readable in `onSaved` without a new render.
  const createdGoal = useRef<Goal | null>(null)
  const saveNewGoal = async (fields: GoalDraft) => {
    const { goal, message } = await goals.createGoal(fields, createdGoal.current)
    createdGoal.current = goal
    announce(message)
  }
  return (
    <GoalEditor
      goal={null}
      onSave={saveNewGoal}
      onSaved={() => createdGoal.current && onCreated(createdGoal.current.id)}
      onClose={onClose}
    />
  )
}
