import { useState } from 'react'
import type { OwnHost } from '../../kit/panels/index.ts'
import type { Goal } from './records.ts'

/** What the panel displays. */
export type GoalsView =
  | { name: 'list' | 'new goal'; goal?: undefined }
  | { name: 'history'; goal: Goal }
  | GoalView

/** An opened goal, or the form for editing it. */
export interface GoalView {
  name: 'detail' | 'edit'
  goal: Goal
  isDeleteConfirmationOpen: boolean
}

/** What the user has opened from the list of goals, or from the opened goal. */
export type Subview =
  | { name: 'new goal' | 'edit' | 'delete confirmation' }
  | { name: 'history'; goal: Goal }

interface GoalsViewOptions {
  /** ID of the opened goal, or null if the list of goals is open. */
  goalId: number | null
  /** The opened goal, once it has loaded. */
  goal: Goal | undefined
  host: OwnHost<'goals'>
}

/**
 * Returns what the panel displays, and functions that change it. A subview belongs to the goal for
 * which it was opened. When another goal is opened, for example through a link, it closes.
 */
export function useGoalsView({ goalId, goal, host }: GoalsViewOptions) {
  const [opened, setOpened] = useState<{ goalId: number | null; subview: Subview } | null>(null)
  const subview = opened?.goalId === goalId ? opened.subview : null
  /** Opens a goal, or the list of goals if `id` is null. */
  const open = (id: number | null, newSubview: Subview | null = null) => {
    setOpened(newSubview && { goalId: id, subview: newSubview })
    host.changeTarget({ focusGoalId: id })
  }
  return {
    view: getGoalsView(subview, goal),
    openSubview: (newSubview: Subview) => setOpened({ goalId, subview: newSubview }),
    /**
     * Closes the subview of this goal. Does nothing if the user has opened another goal in the
     * meantime, such as during a slow save.
     */
    closeSubview: () => setOpened((current) => (current?.goalId === goalId ? null : current)),
    showGoalList: () => open(null),
    openGoal: (id: number) => open(id),
    openGoalAndConfirmDeletion: (id: number) => open(id, { name: 'delete confirmation' }),
    openNewGoalForm: () => open(null, { name: 'new goal' }),
  }
}

function getGoalsView(subview: Subview | null, goal: Goal | undefined): GoalsView {
  if (subview?.name === 'history') return { name: 'history', goal: subview.goal }
  if (subview?.name === 'new goal') return { name: 'new goal' }
  if (!goal) return { name: 'list' }
  return {
    name: subview?.name === 'edit' ? 'edit' : 'detail',
    goal,
    isDeleteConfirmationOpen: subview?.name === 'delete confirmation',
  }
}
