import { QuickActionsGrid } from '../../QuickActionsGrid.tsx'
import { useHome } from '../../useHome.ts'
import { useWords } from '../useSection.ts'
import { ModuleBlock, ModuleCard } from './frames.tsx'
import { Shortcuts } from './Shortcuts.tsx'
import { useWays, type Way } from './ways.ts'
import { quickActions } from './words/personal.ts'

const REMINDER: Way = { write: 'Set a reminder for ' }

/** While there are no Reminders, the assistant sets them. */
function useQuickActions() {
  const { host } = useHome()
  const actions = useWords(quickActions)
  return host.offers('reminders')
    ? actions
    : actions.map((action) => (action.icon === 'reminder' ? { ...action, way: REMINDER } : action))
}

export const QuickActionsCard = () => (
  <ModuleCard>
    <Shortcuts shortcuts={useQuickActions()} />
  </ModuleCard>
)

export function QuickActionsRow() {
  const findWay = useWays()
  const actions = useQuickActions().map(({ short, way }) => ({
    label: short,
    available: true,
    run: () => findWay(way)?.(),
  }))
  return (
    <ModuleBlock isBare>
      <QuickActionsGrid actions={actions} />
    </ModuleBlock>
  )
}
