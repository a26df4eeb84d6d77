import { useDashboardSelector } from '../useDashboardSection.ts'
import { CardContent, createCardComponent, ModuleBlock } from './frames.tsx'
import { selectGoalsCard } from './selectors/personal.ts'

export const GoalsCard = createCardComponent(selectGoalsCard)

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
