import { QuickActionsGrid } from '../../QuickActionsGrid.tsx'
import { useWords } from '../useSection.ts'
import { ModuleBlock, ModuleCard } from './frames.tsx'
import { Shortcuts } from './Shortcuts.tsx'
import { useWays } from './ways.ts'
import { quickActions } from './words/personal.ts'

export const QuickActionsCard = () => (
  <ModuleCard>
    <Shortcuts shortcuts={useWords(quickActions)} />
  </ModuleCard>
)

export function QuickActionsRow() {
  const findWay = useWays()
  const actions = useWords(quickActions).map(({ short, way }) => ({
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
