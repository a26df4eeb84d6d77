import { useDashboardSelector } from '../useDashboardSection.ts'
import { CardContent, createModuleCardComponent } from './ModuleCard.tsx'
import { ModuleBlock } from './ModuleRow.tsx'
import { selectGoalsCard } from './selectors/goals.ts'

export const GoalsCard = createModuleCardComponent(selectGoalsCard)

/**
 * The user's goals in the dashboard's compact list. Unlike other modules, they take up more than
 * one line, to show the progress of each goal.
 */
export function GoalsRow() {
  const card = useDashboardSelector(selectGoalsCard)
  return (
    <ModuleBlock buttons={card.buttons}>
      <CardContent {...card} />
    </ModuleBlock>
  )
}
