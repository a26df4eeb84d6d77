import { useStore } from '../../kit/data/index.ts'
import { lazyComponent } from '../../kit/ui/index.ts'
import { hasRemainingChecklistSteps, type Checklist } from '../checklist/createChecklistStore.ts'

const ChecklistCard = lazyComponent(
  () => import('../checklist/ChecklistCard.tsx'),
  () => null,
)

interface SetupChecklistProps {
  checklist: Checklist
  /** Whether the checklist is only displayed if the user has asked for it. */
  isOptional: boolean
  isSlim: boolean
}

/** Setup checklist of new users. Its code is only loaded while there are steps left. */
export function SetupChecklist({ checklist, isOptional, isSlim }: SetupChecklistProps) {
  const state = useStore(checklist)
  const hasContent = hasRemainingChecklistSteps(state) || state.ending === 'celebrating'
  if (!hasContent || (isOptional && !state.isRequested)) return null
  return <ChecklistCard checklist={checklist} isSlim={isSlim} />
}
