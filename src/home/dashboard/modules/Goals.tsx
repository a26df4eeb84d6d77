import { useSelector } from '../useSection.ts'
import { CardContent, createCard, ModuleBlock } from './frames.tsx'
import { goalsCard } from './selectors/personal.ts'

export const GoalsCard = createCard(goalsCard)

/** The short list shows goals in full, because they say little without their progress. */
export function GoalsRow() {
  const card = useSelector(goalsCard)
  return (
    <ModuleBlock buttons={card.buttons}>
      <CardContent {...card} />
    </ModuleBlock>
  )
}
