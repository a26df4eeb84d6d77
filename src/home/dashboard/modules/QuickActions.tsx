import { QuickActionsGrid } from '../../QuickActionsGrid.tsx'
import { useDashboardSelector } from '../useDashboardSection.ts'
import { ModuleCard } from './ModuleCard.tsx'
import { ModuleBlock } from './ModuleRow.tsx'
import { ShortcutButtons } from './ShortcutButtons.tsx'
import { useLinkActionFinder } from './linkTargets.ts'
import { selectQuickActions } from './selectors/shortcuts.ts'

export const QuickActionsCard = () => (
  <ModuleCard>
    <ShortcutButtons shortcuts={useDashboardSelector(selectQuickActions)} />
  </ModuleCard>
)

/** Used instead of `QuickActionsCard` if the dashboard shows its modules as rows. */
export function QuickActionsRow() {
  const findAction = useLinkActionFinder()
  const actions = useDashboardSelector(selectQuickActions).map(({ shortLabel, target }) => ({
    label: shortLabel,
    run: findAction(target),
  }))
  return (
    <ModuleBlock hasOwnTitle>
      <QuickActionsGrid actions={actions} />
    </ModuleBlock>
  )
}
