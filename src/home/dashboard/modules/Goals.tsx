import { useSelector } from '../useSection.ts'
import { CardContent, cardOf, ModuleBlock } from './frames.tsx'
import { goalsCard } from './selectors/personal.ts'

export const GoalsCard = cardOf(goalsCard)

/** A goal without its progress says little, so the short list has it whole. */
export function GoalsRow() {
  const card = useSelector(goalsCard)
  return (
    <ModuleBlock buttons={card.buttons}>
      <CardContent {...card} />
    </ModuleBlock>
  )
}
