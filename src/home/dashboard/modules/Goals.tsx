import { useSelector } from '../useSection.ts'
import { CardContent, createCardComponent, ModuleBlock } from './frames.tsx'
import { selectGoalsCard } from './selectors/personal.ts'

export const GoalsCard = createCardComponent(selectGoalsCard)

/**
 * Goals are shown in full even in the compact list, because they say little without their progress.
 */
export function GoalsRow() {
  const card = useSelector(selectGoalsCard)
  return (
    <ModuleBlock buttons={card.buttons}>
      <CardContent {...card} />
    </ModuleBlock>
  )
}
