import { useWords } from '../useSection.ts'
import { CardContent, cardOf, ModuleBlock } from './frames.tsx'
import { goalsCard } from './words/personal.ts'

export const GoalsCard = cardOf(goalsCard)

/** A goal without its progress says little, so the short list has it whole. */
export function GoalsRow() {
  const words = useWords(goalsCard)
  return (
    <ModuleBlock buttons={words.buttons}>
      <CardContent {...words} />
    </ModuleBlock>
  )
}
