import { useSelector } from '../useSection.ts'
import { CardContent, createCard, ModuleBlock } from './frames.tsx'
import { goalsCard } from './selectors/personal.ts'

export const GoalsCard = createCard(goalsCard)

/**
 * Goals are shown in full even in the compact list, because they say little without their progress.
 */
export function GoalsRow() {
  const card = useSelector(goalsCard)
  return (
    <ModuleBlock buttons={card.buttons}>
      <CardContent {...card} />
    </ModuleBlock>
  )
}
