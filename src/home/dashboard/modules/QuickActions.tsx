import { QuickActionsGrid } from '../../QuickActionsGrid.tsx'
import { useSelector } from '../useSection.ts'
import { ModuleBlock, ModuleCard } from './frames.tsx'
import { Shortcuts } from './Shortcuts.tsx'
import { useWays } from './ways.ts'
import { quickActions } from './selectors/personal.ts'

export const QuickActionsCard = () => (
  <ModuleCard>
    <Shortcuts shortcuts={useSelector(quickActions)} />
  </ModuleCard>
)

export function QuickActionsRow() {
  const findWay = useWays()
  const actions = useSelector(quickActions).map(({ short, way }) => ({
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
