import { useDashboardSelector } from '../useDashboardSection.ts'
import { CardContent, createCardComponent, ModuleBlock } from './frames.tsx'
import { selectGoalsCard } from './selectors/personal.ts'

export const GoalsCard = createCardComponent(selectGoalsCard)

/**
 * The goals in the compact list of modules. They take up more than one line, because they say
 * little without their progress.
 */
export function GoalsRow() {
  const card = useDashboardSelector(selectGoalsCard)
  return (
    <ModuleBlock buttons={card.buttons}>
      <CardContent {...card} />
    </ModuleBlock>
  )
}
