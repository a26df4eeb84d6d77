import { useState } from 'react'
import type { OwnHost } from '../../kit/panels/index.ts'
import type { Goal } from './records.ts'

/** A view, such as the editor, that replaces the list of goals or the opened goal. */
export type GoalScreen =
  | { at: 'new' }
  | { at: 'edit' }
  | { at: 'history'; goal: Goal }
  | { at: 'delete' }

/**
 * Holds the open screen. It belongs to the goal for which it was opened, or to the list of goals if
 * `goalId` is null. When another goal is opened, for example through a link, the screen closes.
 */
export function useGoalScreen(goalId: number | null, host: OwnHost<'goals'>) {
  const [opened, setOpened] = useState<{ goalId: number | null; screen: GoalScreen } | null>(null)
  return {
    screen: opened?.goalId === goalId ? opened.screen : null,
    openScreen: (screen: GoalScreen) => setOpened({ goalId, screen }),
    /**
     * Closes the screen of this goal. Does nothing if the user has opened another goal in the
     * meantime, such as during a slow save.
     */
    closeScreen: () => setOpened((current) => (current?.goalId === goalId ? null : current)),
    /** Opens a goal, or the list of goals if `id` is null. */
    openGoal(id: number | null, screen: GoalScreen | null = null) {
      setOpened(screen && { goalId: id, screen })
      host.changeTarget({ focusGoalId: id })
    },
  }
}
