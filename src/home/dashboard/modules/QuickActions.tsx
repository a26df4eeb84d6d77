import { QuickActionsGrid } from '../../QuickActionsGrid.tsx'
import { useDashboardSelector } from '../useDashboardSection.ts'
import { ModuleBlock, ModuleCard } from './frames.tsx'
import { Shortcuts } from './Shortcuts.tsx'
import { useFindLinkAction } from './linkTargets.ts'
import { selectQuickActions } from './selectors/personal.ts'

export const QuickActionsCard = () => (
  <ModuleCard>
    <Shortcuts shortcuts={useDashboardSelector(selectQuickActions)} />
  </ModuleCard>
)

export function QuickActionsRow() {
  const findAction = useFindLinkAction()
  const actions = useDashboardSelector(selectQuickActions).map(({ shortLabel, target }) => ({
    label: shortLabel,
    isAvailable: true,
    run: () => findAction(target)?.(),
  }))
  return (
    <ModuleBlock hasOwnTitle>
      <QuickActionsGrid actions={actions} />
    </ModuleBlock>
  )
}
